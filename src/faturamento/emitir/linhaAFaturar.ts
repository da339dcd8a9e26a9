import type { CalendarioDeFaturamento } from '@/cadastro/clientes/preferencias'
import { type Dia, type Mes, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import type { CalendarioDeDiasUteis } from '@/data/calendario/diasUteis'
import { diaBr } from '@/data/calendario/textos'
import { naData } from '@/data/passado/passado'
import type { EventoAFaturar } from '@/noites/faturas/eventosAFaturar'
import { doClienteNoContrato } from '../cobrar/doClienteNoContrato'
import { diaDoMesOuOUltimo, faturavelEmDaCompetencia } from '../contratos/calendarioDeFaturamento'
import { comOClienteDoMes } from '../contratos/previstaComoOContrato'
import { vencimentoAoEmitir, vencimentoDoContrato } from '../contratos/vencimentoDoContrato'
import { avisoDaEmpresaFechada } from '../fiscal/empresaFechada'
import { textoDaComparacao } from '../retencoes/lei/compararComALei'
import { problemasDaRegraDeRetencao } from '../retencoes/regra'
import { retencoesParaVencerEm } from '../retencoes/retencoesNaBaixa'
import type { Contrato, Fatura } from '../tipos'
import { type FonteDoMes, fonteDaAvulsa, type MesDoContrato } from './fontesDoMes'
import { type ContextoDaEmissao, postosDoContrato, retencoesDaEmissao } from './retencoesDaEmissao'
import type { ItemAFaturar } from './tipos'

/** Quantos dias depois da data prevista a linha passa a atrasada. */
const DIAS_DE_TOLERANCIA = 5

export const SEM_EMPRESA = 'o contrato não diz qual empresa do grupo emite a fatura'

const HOJE_EM_DIANTE = '9999-12-31'

/** O que o cliente exige na fatura, como o número do empenho: sem isso, ele devolve-a. Não se põe na de quem o contrato já teve. */
export function instrucoesParaFaturar(contrato: Contrato): string[] {
  const doCliente = doClienteNoContrato(naData(contrato, HOJE_EM_DIANTE), contrato.clienteId)
  const instrucoes = doCliente?.faturamento?.observacoes?.trim()
  return instrucoes ? [`para faturar, o contrato diz: ${instrucoes}`] : []
}

export interface ContextoDaLinha extends MesDoContrato, ContextoDaEmissao {
  calendario: CalendarioDeFaturamento
  calendarioUtil?: CalendarioDeDiasUteis | null
  clienteTemAvulsa: boolean
  /** O que quem emite escolheu, no lugar do combinado. */
  vencimentoEscolhido?: Dia
}

function limiteDoCliente(dataPrevista: Dia, diaLimite: number | undefined): Dia {
  if (!diaLimite) return ''
  const mes = dataPrevista.slice(0, 7)
  const noMes = diaDoMesOuOUltimo(mes, diaLimite)
  return noMes >= dataPrevista ? noMes : diaDoMesOuOUltimo(proximaCompetencia(mes), diaLimite)
}

const frases = (...todas: unknown[]): string[] => [...new Set(todas.filter((frase): frase is string => !!frase))]

const situacaoDa = (motivos: readonly string[], dataPrevista: Dia, hoje: Dia): ItemAFaturar['situacao'] =>
  motivos.length ? 'bloqueado' : hoje > somarDias(dataPrevista, DIAS_DE_TOLERANCIA) ? 'atrasado' : 'no_prazo'

/** Num lote, ela sairia ao lado do mês do contrato, e o cliente poderia pagar o mesmo serviço duas vezes. */
const TALVEZ_DO_CONTRATO =
  'possível duplicidade: o cliente tem contrato a faturar neste mês — abra a prevista e ligue-a a ele, ou emita-a por lá'

export function linhaSemContrato(
  prevista: Fatura,
  competencia: Mes,
  hoje: Dia,
  contratoAFaturar: boolean,
): ItemAFaturar {
  const { pendente, ...valores } = fonteDaAvulsa(prevista)
  const { chave, origem, descricao, brutoCentavos, faturaPrevistaId, postoIds = [], dataVencimento = '' } = pendente
  const { clienteId, empresaId, retencoes = null } = prevista
  const { faturavelEm: dataPrevista } = faturavelEmDaCompetencia(competencia, {})
  const retidoCentavos = retencoes?.totalRetidoCentavos ?? 0
  const motivos = frases(...pendente.motivos, contratoAFaturar && TALVEZ_DO_CONTRATO)
  return {
    ...valores,
    chave,
    origem,
    descricao,
    faturaPrevistaId,
    clienteId,
    empresaId,
    postoIds,
    competencia,
    brutoCentavos,
    retencoes,
    retidoCentavos,
    liquidoCentavos: brutoCentavos - retidoCentavos,
    dataPrevista,
    dataVencimento,
    envioAte: '',
    limiteDoCliente: '',
    situacao: situacaoDa(motivos, dataPrevista, hoje),
    motivos,
    alertas: frases(...pendente.alertas),
  }
}

/** Cobra-se no Financeiro dos Eventos; aqui a noite só aparece e soma. */
export function linhaDoEvento(evento: EventoAFaturar, hoje: Dia): ItemAFaturar {
  const { id, data, clienteId, descricao, valorCentavos, comAceite } = evento
  const competencia = data.slice(0, 7)
  const { faturavelEm: dataPrevista } = faturavelEmDaCompetencia(competencia, {})
  const motivos = frases(
    !clienteId && 'o evento não diz de qual casa é',
    !comAceite && 'a casa ainda não assinou o termo',
  )
  return {
    chave: `evento:${id}`,
    origem: 'evento',
    clienteId,
    postoIds: [],
    descricao: `${descricao} — ${diaBr(data)}`,
    competencia,
    previstoCentavos: valorCentavos,
    glosaCentavos: 0,
    brutoCentavos: valorCentavos,
    retencoes: null,
    retidoCentavos: 0,
    liquidoCentavos: valorCentavos,
    dataPrevista,
    dataVencimento: '',
    envioAte: '',
    limiteDoCliente: '',
    situacao: situacaoDa(motivos, dataPrevista, hoje),
    motivos,
    alertas: [],
  }
}

export function linhaAFaturar({ pendente, ...valores }: FonteDoMes, contexto: ContextoDaLinha): ItemAFaturar[] {
  if (!pendente) return []
  const { contrato, competencia, hoje, calendario } = contexto
  const { atesto, congelada, deducoesInss, vencimentoPor, valorDoPosto, ...linha } = pendente
  const postoIds = linha.postoIds ?? postosDoContrato(contexto, competencia)
  const { faturavelEm: dataPrevista } = faturavelEmDaCompetencia(competencia, calendario)
  const combinado = linha.dataVencimento
    ? { dataVencimento: linha.dataVencimento, vencimentoPor }
    : vencimentoDoContrato(contrato, competencia, { ...contexto, atesto })
  const emissao = [dataPrevista, hoje].sort()[1]!
  const { dataVencimento = '' } = contexto.vencimentoEscolhido
    ? { dataVencimento: contexto.vencimentoEscolhido }
    : vencimentoAoEmitir({ ...combinado, competencia }, emissao, { ...contexto, atesto })
  // O que congelou não se conta de novo: o líquido mostrado não seria o da fatura. Só o dia em que vence muda o da medição.
  const conta = congelada
    ? null
    : retencoesDaEmissao({ ...linha, competencia, postoIds, valorDoPosto, dataVencimento, deducoesInss }, contexto)
  const daMedicao = linha.origem === 'medicao' && congelada?.retencoes
  const retencoes =
    conta?.gravadas ??
    (daMedicao ? retencoesParaVencerEm(daMedicao, dataVencimento, hoje) : congelada?.retencoes) ??
    null
  const retidoCentavos = retencoes?.totalRetidoCentavos ?? 0
  const motivos = frases(
    ...linha.motivos,
    !contrato.clienteId?.trim() && 'o contrato não diz quem é o cliente',
    !contrato.empresaId && SEM_EMPRESA,
    ...(conta ? [...problemasDaRegraDeRetencao(contrato), conta.bloqueio] : []),
  )
  const alertas = frases(
    ...instrucoesParaFaturar(contrato),
    ...linha.alertas,
    avisoDaEmpresaFechada(contexto.empresa, competencia),
    contexto.clienteTemAvulsa && 'possível duplicidade: o cliente já tem fatura sem contrato neste mês',
    conta?.issPorConferir,
    ...(conta?.pendencias ?? []),
    conta && textoDaComparacao(conta.comparacao),
  )
  // A medição cancela a prevista e sai pelo contrato; as outras saem como a prevista está.
  const prevista = linha.origem === 'medicao' ? null : contexto.faturaPorId.get(linha.faturaPrevistaId ?? '')
  return [
    {
      ...valores,
      ...linha,
      clienteId: (prevista && comOClienteDoMes(prevista, contrato).clienteId) || contrato.clienteId,
      contratoId: contrato.id,
      empresaId: prevista?.empresaId || contrato.empresaId,
      postoIds,
      competencia,
      retencoes,
      retidoCentavos,
      liquidoCentavos: linha.brutoCentavos - retidoCentavos,
      dataPrevista,
      dataVencimento,
      envioAte: calendario.diaEnvio ? dataPrevista : '',
      limiteDoCliente: limiteDoCliente(dataPrevista, calendario.diaLimiteNota),
      situacao: situacaoDa(motivos, dataPrevista, hoje),
      motivos,
      alertas,
    },
  ]
}
