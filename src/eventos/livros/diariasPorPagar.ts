import { type Dia, diasEntre } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { type Despesa, type EstornoDoPagamento, ORIGEM_DOS_EVENTOS } from '@/data/lancamentos/despesa'
import { noiteSeCobra } from '../faturas/fatura'
import { foiAoBanco } from '../pagamentoDaPresenca'
import type { EventoEmLista } from '../tipos'
import type { DiariaDeEvento } from '../tiposDaNoite'

/** Quantos dias depois da noite uma saída do banco ainda pode ser a diária dela. */
export const DIAS_PARA_SE_PAGAR = 30

// No lugar da remessa que uma diária da fila ainda não tem: a que sai sem o INSS, e a que saiu por inteiro.
const [LIQUIDA, INTEIRA] = ['por-pagar~', 'por-inteiro~']

export function diariaPorPagarDoId(id: string): { presencaId: string; inteira: boolean } | null {
  const prefixo = [LIQUIDA, INTEIRA].find(um => id.startsWith(um))
  return prefixo ? { presencaId: id.slice(prefixo.length), inteira: prefixo === INTEIRA } : null
}

const PELA_LINHA = 'pela-linha-'

/** A remessa da diária que uma linha do banco pagou. Uma só de cada: a mesma não se escolhe com o desconto e sem ele. */
export const idDaPagaPelaLinha = (presencaId: string): string => PELA_LINHA + presencaId

/** Desfeita a linha, a remessa some com ela. */
export const pagouALinha = ({ id }: { id: string }): boolean => id.startsWith(PELA_LINHA)

export const ehDiariaPorPagar = ({ id }: { id: string }): boolean => diariaPorPagarDoId(id) !== null

export const podeSerDaNoite = (noite: string, saiuEm: string): boolean => {
  const dias = diasEntre(noite, saiuEm) ?? -1
  return dias >= 0 && dias <= DIAS_PARA_SE_PAGAR
}

const estorno = (em: Dia, valorPagoCentavos: number): EstornoDoPagamento => ({
  em,
  por: '',
  motivo: 'O dinheiro voltou',
  valorPagoCentavos,
  dataPagamento: null,
})

/** Uma saída de antes de o dinheiro voltar foi o que voltou, e não o que paga a diária que ainda espera. */
export const foiODinheiroQueVoltou = (diaria: Pick<Despesa, 'id' | 'estornos'>, saiuEm: Dia): boolean =>
  ehDiariaPorPagar(diaria) && !!diaria.estornos?.some(({ em }) => em >= saiuEm)

/** Nulo, nada se desconta. As que ele não tem não vão ao banco, mas alguém pode tê-las pago inteiras. */
type Recibo = { porPresenca: Record<string, { brutoCentavos: number; descontoCentavos: number }> } | null | undefined

type NoiteEmLista = Pick<EventoEmLista, 'id' | 'status' | 'encerradoEm'>

export function deNoitesEncerradas(
  diarias: readonly DiariaDeEvento[],
  noites: readonly NoiteEmLista[],
): DiariaDeEvento[] {
  const encerradas = new Set(noites.filter(noiteSeCobra).map(({ id }) => id))
  return diarias.filter(um => !foiAoBanco(um) && (um.diariaCentavos ?? 0) > 0 && encerradas.has(um.eventoId))
}

/**
 * As diárias de noites encerradas que esperam na fila, com a forma das contas a pagar, para uma linha do extrato as achar: quem
 * não tem arquivo com o banco paga-as pelo celular. Sem empresa, pois qualquer uma pode pagá-las.
 */
export function diariasPorPagar(
  diarias: readonly DiariaDeEvento[],
  noites: readonly NoiteEmLista[],
  recibo: Recibo,
): Despesa[] {
  return deNoitesEncerradas(diarias, noites).flatMap(
    ({ id, data, prestadorNome, diariaCentavos = 0, dinheiroVoltouEm }) => {
      const noRecibo = recibo?.porPresenca[id]
      const descontoCentavos = noRecibo?.descontoCentavos ?? 0
      const voltou = dinheiroVoltouEm ? ` (o dinheiro voltou em ${diaBr(dinheiroVoltouEm)})` : ''
      const titulo = (prefixo: string, valorCentavos: number, inss = ''): Despesa => ({
        id: prefixo + id,
        valorCentavos,
        status: 'Pendente',
        origem: ORIGEM_DOS_EVENTOS,
        descricao: `Diária de ${prestadorNome}, por pagar${inss}${voltou}`,
        ...(dinheiroVoltouEm && { estornos: [estorno(dinheiroVoltouEm, valorCentavos)] }),
        fornecedorNome: prestadorNome,
        dataVencimento: data,
      })
      return [
        ...(recibo && !noRecibo ? [] : [titulo(LIQUIDA, diariaCentavos - descontoCentavos)]),
        ...(recibo && (!noRecibo || descontoCentavos)
          ? [titulo(INTEIRA, diariaCentavos, ' sem o desconto do INSS')]
          : []),
      ]
    },
  )
}
