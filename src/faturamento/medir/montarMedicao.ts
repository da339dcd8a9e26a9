import { type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { postoAtivo } from '@/escalas/jornada/situacaoDoPosto'
import type { Posto } from '@/escalas/tipos'
import { ratearPorPeso } from '@/financeiro/margens/ratearPorPeso'
import { valorDoMesDoContrato } from '../contratos/valorDoMes'
import type { Contrato } from '../tipos'
import type { Medicao, PostoMedido } from './tipos'

export const CLIENTE_SEM_POSTO = 'Este cliente não tem posto ativo cadastrado — cadastre os postos primeiro.'

const NADA_APURADO = { turnosPrevistos: 0, turnosCobertos: 0 }

/** O valor é o do contrato no mês medido, com o reajuste e o pro rata dele, e não o de hoje. */
export function postosDaMedicao(
  contrato: Pick<Contrato, 'id' | 'clienteId'>,
  postos: readonly Posto[],
  valorDoMesCentavos: number,
): PostoMedido[] {
  const doContrato = postos.filter(
    posto =>
      postoAtivo(posto) && posto.clienteId === contrato.clienteId && (posto.contratoId || contrato.id) === contrato.id,
  )
  return doContrato.map(({ id, nome, previstos = [] }) => ({
    postoId: id,
    nome,
    funcao: previstos[0]?.funcao ?? '',
    quantidadeContratada: previstos.reduce((soma, { quantidade }) => soma + (Number(quantidade) || 0), 0) || 1,
    valorMensalCentavos: Math.round(valorDoMesCentavos / doContrato.length),
    ...NADA_APURADO,
  }))
}

/** A segunda dobraria o previsto do mês e, fechada, nunca mais sairia do "a faturar". */
export function recusaDeRepetir({ id, contratoId, competencia }: Medicao, medicoes: readonly Medicao[]): string | null {
  return medicoes.some(outra => outra.id !== id && outra.contratoId === contratoId && outra.competencia === competencia)
    ? `Já existe medição deste contrato em ${mesBr(competencia)} — abra a que existe.`
    : null
}

export const recusaDeDuplicar = (medicao: Medicao, medicoes: readonly Medicao[]): string | null =>
  recusaDeRepetir({ ...medicao, competencia: proximaCompetencia(medicao.competencia) }, medicoes)

export function medicaoDoMesSeguinte(medicao: Medicao, competencia: Mes, novoId: () => string): Omit<Medicao, 'id'> {
  const { contratoId, clienteId, clienteNome, empresaId, imr } = medicao
  return {
    contratoId,
    clienteId,
    clienteNome,
    ...(empresaId && { empresaId }),
    ...(imr && { imr }),
    competencia,
    status: 'Aberta',
    postos: medicao.postos.map(posto => ({ ...posto, ...NADA_APURADO })),
    indicadores: medicao.indicadores.map(indicador => ({ ...indicador, id: novoId(), pontosObtidos: 0 })),
  }
}

/** O mês copiado pode ter sido de alguns dias só, ou de antes de um reajuste: a parte de cada posto fica, o total não. */
export function postosComOValorDoMes(
  { postos, competencia }: Pick<Medicao, 'postos' | 'competencia'>,
  contrato: Contrato,
  mes: Mes,
): PostoMedido[] {
  const { reajustes = [] } = contrato
  const { valorCentavos: antes } = valorDoMesDoContrato(contrato, competencia)
  const { valorCentavos: agora } = valorDoMesDoContrato(contrato, mes)
  const somados = postos.reduce((soma, { valorMensalCentavos }) => soma + valorMensalCentavos, 0)
  const quase = (valor: number) => Math.abs(valor - somados) <= postos.length
  // Com um reajuste de data passada, o mês já medido tem agora outro valor do que tinha ao ser medido.
  const eraOContratoInteiro =
    quase(antes) ||
    reajustes.some(({ deCentavos: valorMensalCentavos }, i) => {
      const semEle = { ...contrato, valorMensalCentavos, reajustes: reajustes.slice(0, i) }
      return quase(valorDoMesDoContrato(semEle, competencia).valorCentavos)
    })
  const total = eraOContratoInteiro ? agora : antes && Math.round((somados * agora) / antes)
  if (!total || quase(total)) return postos
  const valores = ratearPorPeso(
    postos.map(({ valorMensalCentavos }) => ({ peso: valorMensalCentavos })),
    total,
  )
  return postos.map((posto, i) => ({ ...posto, valorMensalCentavos: valores[i]! }))
}
