import { competenciaFechada, diaEmMesAberto } from '@/data/calendario/competenciaFechada'
import type { Dia, Mes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { camposDoCancelamento } from '@/data/lancamentos/conciliarDespesaEsperada'
import {
  type Despesa,
  type EscritaDeDespesa,
  idDoComplementoDaConta,
  ORIGEM_DO_INSS_DAS_DIARIAS,
  valorEstaPreso,
} from '@/data/lancamentos/despesa'
import { CATEGORIAS_DA_PONTE } from '@/folha/contas/categoriasDaFolha'
import { foiAoBanco } from '../pagamentoDaPresenca'
import { etiquetaDaDiaria } from '../remessas/estadoDasDiarias'
import type { DiariaDeEvento, RemessaDeEvento } from '../tiposDaNoite'

export interface GuiaDasDiarias {
  /** Vazia quando a conta que pagou não é de nenhuma empresa do cadastro. */
  empresaId: string
  mes: Mes
}

export const guiasDaRemessa = ({ recibo }: Pick<RemessaDeEvento, 'recibo'>): GuiaDasDiarias[] =>
  (recibo?.competencias ?? []).map(mes => ({ empresaId: recibo?.empresaId ?? '', mes }))

export const idDaGuia = ({ empresaId, mes }: GuiaDasDiarias): string =>
  `eventos_inss_${empresaId || 'sem-empresa'}_${mes}`

const descontoNoMes = ({ recibo }: RemessaDeEvento, id: string, mes: Mes): number => {
  const conta = recibo?.porPresenca[id]
  return conta?.competencia === mes ? conta.descontoCentavos : 0
}

/** O INSS de cada diária que estava na guia paga por fora: o da que saiu da remessa antes de a guia vencer não estava. */
export function inssDaGuiaDeFora(mes: Mes, porFora: readonly RemessaDeEvento[], vencimento: Dia): Map<string, number> {
  const pago = new Map<string, number>()
  for (const remessa of porFora)
    for (const id of remessa.presencaIds) {
      const saiuEm = remessa.conciliacao?.[etiquetaDaDiaria(remessa, id) ?? '']?.reparo?.em ?? remessa.canceladaEm
      if (!saiuEm || diaNoFuso(saiuEm) >= vencimento)
        pago.set(id, Math.max(pago.get(id) ?? 0, descontoNoMes(remessa, id, mes)))
    }
  return pago
}

/** O que se descontou das diárias do mês que cada remessa da empresa ainda segura, ou pagou, e nenhuma guia levou ainda. */
export function inssRetidoNoMes(
  mes: Mes,
  remessas: readonly RemessaDeEvento[],
  diarias: ReadonlyMap<string, DiariaDeEvento>,
  pagoPorFora: ReadonlyMap<string, number>,
): number {
  const seguras = ({ id, presencaIds }: RemessaDeEvento) =>
    presencaIds.filter(presencaId => {
      const diaria = diarias.get(presencaId)
      return diaria && foiAoBanco(diaria) && diaria.remessaId === id
    })
  return somaDe(remessas, remessa =>
    somaDe(seguras(remessa), id => Math.max(0, descontoNoMes(remessa, id, mes) - (pagoPorFora.get(id) ?? 0))),
  )
}

interface Pedido {
  guia: GuiaDasDiarias
  retidoCentavos: number
  /** A conta do mês e os complementos dela, na ordem. */
  guardadas: readonly Despesa[]
  vencimento: Dia
  fechadoAte: Mes | undefined
  agora: string
}

/**
 * O que gravar para o Contas a Pagar dever o INSS que se descontou. O que já se pagou e o que é de um mês fechado não muda: o que
 * se descontar a mais é um complemento.
 */
export function escritasDaGuia(pedido: Pedido): EscritaDeDespesa[] {
  const { guia, retidoCentavos, guardadas, vencimento, fechadoAte, agora } = pedido
  // Quem a excluiu paga o INSS por outra guia, como a do contador.
  if (guardadas.some(({ exclusao }) => exclusao)) return []
  const naoMuda = (conta: Despesa) => valorEstaPreso(conta) || competenciaFechada(conta.dataCompetencia, fechadoAte)
  const cobertas = guardadas.filter(conta => naoMuda(conta) && conta.status !== 'Cancelada')
  const valorCentavos = retidoCentavos - somaDe(cobertas, conta => conta.valorCentavos)
  const livres = guardadas.filter(conta => !naoMuda(conta))
  const pendentes = livres.filter(({ status }) => status === 'Pendente')
  const cancelar = (contas: readonly Despesa[], motivo: string): EscritaDeDespesa[] =>
    contas.map(({ id }) => ({ op: 'mudar', id, campos: camposDoCancelamento(motivo, 'o sistema', agora) }))
  if (valorCentavos <= 0) return cancelar(pendentes, 'nenhuma diária do mês tem INSS descontado')
  if (somaDe(pendentes, conta => conta.valorCentavos) === valorCentavos) return []
  const livre = pendentes[0] ?? livres[0]
  if (livre) {
    const deVolta = { status: 'Pendente', canceladaEm: null, canceladaPor: null, observacao: '' } as const
    const campos = { valorCentavos, ...(livre.status === 'Cancelada' && deVolta) }
    // Desfeito o pagamento da guia, os complementos dela também estão por pagar: o mês volta a caber numa conta só.
    return [{ op: 'mudar', id: livre.id, campos }, ...cancelar(pendentes.slice(1), 'o valor está na guia do mês')]
  }
  const complemento = guardadas.length > 0
  return [
    {
      op: 'criar',
      id: complemento ? idDoComplementoDaConta(idDaGuia(guia), guardadas.length) : idDaGuia(guia),
      campos: {
        descricao: `INSS retido das diárias de eventos (${mesBr(guia.mes)})${complemento ? ' — complemento' : ''}`,
        categoriaId: CATEGORIAS_DA_PONTE.salario,
        origem: ORIGEM_DO_INSS_DAS_DIARIAS,
        valorCentavos,
        ...(guia.empresaId && { empresaId: guia.empresaId }),
        dataCompetencia: diaEmMesAberto(`${guia.mes}-01`, fechadoAte),
        dataVencimento: vencimento,
      },
    },
  ]
}
