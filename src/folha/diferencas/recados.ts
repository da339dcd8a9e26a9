import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { ContextoDaFolha } from '../calculo/contexto'
import { type CabecalhoDaFolha, folhaFechadaVigente } from '../folhaFechada'
import { type Montagem, montado, recusado } from '../montagem'
import type { DiferencasDaPessoa, RecadoDoMesFechado } from './tipos'

export const MINIMO_DO_MOTIVO_DO_ACERTO = 10

/** O que mudou num mês pago há mais tempo já não se lembra a ninguém. */
export const MESES_PAGOS_A_REVER = 12

export const idDoRecado = (competencia: Mes, funcionarioId: string): string => `${competencia}__${funcionarioId}`

/** Muda sempre que muda algum valor do que a pessoa tem a acertar. */
export const assinaturaDasDiferencas = ({ propostas, outras, saiuDaConta }: DiferencasDaPessoa): string =>
  [
    ...propostas.map(({ natureza, valorCentavos }) => `${natureza}:${valorCentavos}`),
    ...outras.map(({ de, para }) => `${de}>${para}`),
    saiuDaConta ? 'saiu' : 'fica',
  ].join('|')

export function dispensarDiferencas(
  diferencas: DiferencasDaPessoa,
  competencia: Mes,
  motivo: string,
  quem: { nome?: string; uid?: string },
  agora: string,
): Montagem<Omit<RecadoDoMesFechado, 'id'>> {
  if (motivo.trim().length < MINIMO_DO_MOTIVO_DO_ACERTO)
    return recusado(
      `Escreva por que não é erro (pelo menos ${MINIMO_DO_MOTIVO_DO_ACERTO} letras): é o que explica depois.`,
    )
  if (!quem.nome?.trim() || !quem.uid) return recusado('Sem o nome de quem decide, a decisão não fica com dono.')
  return montado({
    competencia,
    funcionarioId: diferencas.funcionarioId,
    dispensa: {
      em: agora,
      por: quem.nome.trim().slice(0, 120),
      porUid: quem.uid,
      motivo: motivo.trim().slice(0, 500),
      assinatura: assinaturaDasDiferencas(diferencas),
    },
  })
}

/** Quem foi reaberto sozinho e fechado de novo tem um fechamento mais novo que o do mês. */
export const fechadaEmPara = ({ fechadaEm, historico = [] }: CabecalhoDaFolha, funcionarioId: string): string =>
  historico
    .filter(passo => passo.tipo === 'fechada' && passo.funcionarioId === funcionarioId)
    .map(({ em }) => em)
    .concat(fechadaEm)
    .sort()
    .at(-1)!

type Instante = string | null | undefined

/** A mudança veio depois do fechamento, e ninguém a dispensou nem acertou desde então. */
export function recadoEmAberto(recado: RecadoDoMesFechado | undefined, fechadoEm: Instante, acertadoEm: Instante) {
  const mudouEm = recado?.ultimaMudancaEm
  if (!mudouEm || !fechadoEm || mudouEm <= fechadoEm) return false
  return [recado.dispensa?.em, acertadoEm].every(resposta => !resposta || resposta < mudouEm)
}

/** Quando se fechou, à pessoa, um mês que já passou: na empresa em que ela então estava, se é das que estão na tela. */
export const quandoFechou =
  ({
    quadro,
    empresaDe,
    empresaId,
    fechadas,
  }: Pick<ContextoDaFolha, 'quadro' | 'empresaDe' | 'empresaId' | 'fechadas'>) =>
  (competencia: Mes, funcionarioId: string): Instante => {
    const empresa = empresaDe({ empresaId: empresaNoMes(quadro.get(funcionarioId) ?? {}, competencia) })
    const fechada = (!empresaId || empresa === empresaId) && folhaFechadaVigente(fechadas, competencia, empresa)
    return fechada ? fechadaEmPara(fechada, funcionarioId) : null
  }

interface Recados {
  recados: readonly RecadoDoMesFechado[]
  competenciaAtual: Mes
  fechadoEm: (competencia: Mes, funcionarioId: string) => Instante
  ultimoLancamentoDaOrigem: (competencia: Mes, funcionarioId: string) => Instante
}

export function pessoasARever({ recados, competenciaAtual, fechadoEm, ultimoLancamentoDaOrigem }: Recados) {
  const abertos = recados.filter(recado => {
    const { competencia, funcionarioId } = recado
    return (
      competencia < competenciaAtual &&
      recadoEmAberto(
        recado,
        fechadoEm(competencia, funcionarioId),
        ultimoLancamentoDaOrigem(competencia, funcionarioId),
      )
    )
  })
  return [...agruparPor(abertos, ({ competencia }) => competencia)]
    .map(([competencia, doMes]) => ({ competencia, pessoas: [...new Set(doMes.map(r => r.funcionarioId))] }))
    .sort((a, b) => b.competencia.localeCompare(a.competencia))
}
