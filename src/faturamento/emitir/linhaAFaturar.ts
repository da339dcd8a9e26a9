import type { CalendarioDeFaturamento } from '@/cadastro/clientes/preferencias'
import type { Empresa } from '@/cadastro/tipos'
import { type Dia, type Mes, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import type { CalendarioDeDiasUteis } from '@/data/calendario/diasUteis'
import { diaBr } from '@/data/calendario/textos'
import type { EventoAFaturar } from '@/eventos/faturas/eventosAFaturar'
import { diaDoMesOuOUltimo, faturavelEmDaCompetencia } from '../contratos/calendarioDeFaturamento'
import type { EncerramentoDeContrato } from '../contratos/contratoSituacao'
import { comOClienteDoMes } from '../contratos/previstaComoOContrato'
import { vencimentoAoEmitir, vencimentoDoContrato } from '../contratos/vencimentoDoContrato'
import type { ControleDoFaturamento } from '../fechamento/controle'
import { retencoesParaVencerEm } from '../retencoes/retencoesNaBaixa'
import type { Fatura } from '../tipos'
import { avulsaSemEmpresa, conferirASaida, naLista, recusas } from './conferirASaida'
import { type FonteDoMes, fonteDaAvulsa, type MesDoContrato } from './fontesDoMes'
import { type ContextoDaEmissao, postosDoContrato, retencoesDaEmissao } from './retencoesDaEmissao'
import type { ItemAFaturar } from './tipos'

/** Quantos dias depois da data prevista a linha passa a atrasada. */
const DIAS_DE_TOLERANCIA = 5

export interface ContextoDaLinha extends MesDoContrato, ContextoDaEmissao {
  calendario: CalendarioDeFaturamento
  calendarioUtil?: CalendarioDeDiasUteis | null
  clienteTemAvulsa: boolean
  empresas: ReadonlyMap<string, Empresa>
  /** As do contrato, de todos os meses. */
  faturasDoContrato: readonly Fatura[]
  encerramentos: readonly EncerramentoDeContrato[]
  cfgFat?: ControleDoFaturamento | null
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

const jaPagou = ({ jaPaga }: Pick<ItemAFaturar, 'jaPaga'>) => jaPaga && 'o cliente já pagou: faltam a fatura e a nota'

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
  const { jaPaga } = pendente
  const { clienteId, empresaId, retencoes = null } = prevista
  const { faturavelEm: dataPrevista } = faturavelEmDaCompetencia(competencia, {})
  const retidoCentavos = retencoes?.totalRetidoCentavos ?? 0
  const motivos = frases(...pendente.motivos, avulsaSemEmpresa(prevista), contratoAFaturar && TALVEZ_DO_CONTRATO)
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
    alertas: frases(jaPagou(pendente)),
    jaPaga,
  }
}

export const SEM_O_TERMO = 'a casa ainda não assinou o termo'

/** Cobra-se no Financeiro dos Eventos; aqui a noite só aparece e soma. */
export function linhaDoEvento(evento: EventoAFaturar, hoje: Dia): ItemAFaturar {
  const { id, data, clienteId, descricao, valorCentavos, comAceite } = evento
  const competencia = data.slice(0, 7)
  const { faturavelEm: dataPrevista } = faturavelEmDaCompetencia(competencia, {})
  const motivos = frases(!clienteId && 'o evento não diz de qual casa é', !comAceite && SEM_O_TERMO)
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
  const conta = retencoesDaEmissao(
    { ...linha, competencia, postoIds, valorDoPosto, dataVencimento, deducoesInss },
    contexto,
  )
  // O que congelou não se conta de novo: o líquido mostrado não seria o da fatura. Só o dia em que vence muda o da medição.
  const ehMedicao = linha.origem === 'medicao'
  const congeladas =
    ehMedicao && congelada?.retencoes
      ? retencoesParaVencerEm(congelada.retencoes, dataVencimento, hoje)
      : congelada?.retencoes
  const retencoes = (congelada ? congeladas : conta.gravadas) ?? null
  const retidoCentavos = retencoes?.totalRetidoCentavos ?? 0
  // A medição cancela a prevista e sai pelo contrato; as outras saem como a prevista está.
  const prevista = ehMedicao ? undefined : contexto.faturaPorId.get(linha.faturaPrevistaId ?? '')
  const deQuem = {
    clienteId: (prevista && comOClienteDoMes(prevista, contrato).clienteId) || contrato.clienteId,
    contratoId: contrato.id,
    empresaId: prevista?.empresaId || contrato.empresaId,
    competencia,
  }
  const nova: Fatura = {
    id: '',
    status: 'Prevista',
    origem: ehMedicao ? 'medicao' : 'recorrencia',
    medicaoId: linha.medicaoId,
    clienteId: '',
    valorCentavos: valores.previstoCentavos,
  }
  const saida = conferirASaida(
    { ...(prevista ?? nova), ...deQuem },
    {
      ...contexto,
      faturas: contexto.faturasDoContrato,
      conta: congelada && !ehMedicao ? null : conta,
      retencoesCongeladas: congelada && { totalRetidoCentavos: retidoCentavos },
    },
  )
  const motivos = frases(...linha.motivos, ...recusas(saida))
  const alertas = frases(jaPagou(linha), ...naLista(saida), ...linha.alertas)
  return [
    {
      ...valores,
      ...linha,
      ...deQuem,
      postoIds,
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
      saida,
    },
  ]
}
