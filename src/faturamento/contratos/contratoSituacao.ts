import type { Dia, Mes } from '@/data/calendario/dias'
import { agoraEmISO, diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Contrato } from '../tipos'
import { contratoNoMes } from './contratoNoMes'
import { diaDeCalendarioOuVazio } from './valorDoMes'

export const motivosDeEncerramento = [
  { id: 'fim-de-vigencia', rotulo: 'Fim da vigência' },
  { id: 'rescisao-cliente', rotulo: 'Rescisão pedida pelo cliente' },
  { id: 'rescisao-empresa', rotulo: 'Rescisão pedida pela empresa' },
  { id: 'nao-renovacao', rotulo: 'Não renovação' },
  { id: 'perda-licitacao', rotulo: 'Perda de licitação' },
  { id: 'outro', rotulo: 'Outro' },
] as const

/** Coleção `contratos_encerramentos`: só cresce, e vale o registro mais novo. */
export interface EncerramentoDeContrato {
  contratoId: string
  tipo: 'notificado' | 'concluido' | 'revertido'
  quando: string
  dataEfeito?: Dia | null
  motivo?: (typeof motivosDeEncerramento)[number]['id']
  porUid?: string
  porNome?: string
  /** Só no concluído: os postos que fecham com o contrato. */
  postosQueFecham?: string[]
  /** Só no concluído: o contrato de então, que o formulário muda ao encerrá-lo. */
  contratoEra?: ComVigencia
}

export interface SituacaoDoContrato {
  situacao: 'ativo' | 'suspenso' | 'vencido' | 'encerrando' | 'encerrado'
  texto: string
  dataEfeito?: Dia | null
  /** Os postos têm de ser recolhidos. */
  desmobilizar: boolean
  /** Alguém tem de agir. */
  alerta: boolean
}

type ComVigencia = Pick<Contrato, 'status' | 'vigenciaFim'>

/** O encerrado ainda se cobra pelos meses da sua vigência, se ela diz quando acabou. */
const valeNaVigencia = ({ status, vigenciaFim }: ComVigencia): boolean =>
  status !== 'Suspenso' && (status !== 'Encerrado' || !!diaDeCalendarioOuVazio(vigenciaFim))

/** Para quem apura mês a mês o que falta cobrar. */
export const ativoNaVigencia = <C extends ComVigencia>(contrato: C): C =>
  valeNaVigencia(contrato) ? { ...contrato, status: 'Ativo' } : contrato

/** Pelas datas, ainda que esteja suspenso ou encerrado. */
export function naVigencia(
  { vigenciaInicio, vigenciaFim }: Pick<Contrato, 'vigenciaInicio' | 'vigenciaFim'>,
  mes: Mes,
) {
  const fim = diaDeCalendarioOuVazio(vigenciaFim).slice(0, 7)
  return diaDeCalendarioOuVazio(vigenciaInicio).slice(0, 7) <= mes && (!fim || mes <= fim)
}

/** Se o serviço do mês se deve: pelas datas, e se não descansou nele. O encerrado deve-se até ao fim da vigência. */
export const deveOMes = (contrato: ComVigencia & Pick<Contrato, 'vigenciaInicio'>, mes: Mes): boolean =>
  naVigencia(contrato, mes) && contratoNoMes(contrato, mes).status !== 'Suspenso'

/** O mesmo, sem o encerrado que não diz quando acabou. */
export const vigoraNoMes = (contrato: ComVigencia & Pick<Contrato, 'vigenciaInicio'>, mes: Mes): boolean =>
  valeNaVigencia(contratoNoMes(contrato, mes)) && naVigencia(contrato, mes)

/** Encerrado antes do fim combinado, ele seria cobrado por meses em que ninguém trabalhou. */
export function vigenciaPorAcertar({ status, vigenciaFim }: ComVigencia, hoje: Dia): string | null {
  const fim = diaDeCalendarioOuVazio(vigenciaFim)
  return status === 'Encerrado' && fim.slice(0, 7) > hoje.slice(0, 7)
    ? `o contrato está encerrado, e a vigência dele vai até ${diaBr(fim)} — escreva nela o último dia do serviço`
    : null
}

export const doMaisNovo = (encerramentos: readonly EncerramentoDeContrato[]) =>
  encerramentos.toSorted((a, b) => Number(a.quando < b.quando) - Number(a.quando > b.quando))

function situacaoPeloCadastro({ status, vigenciaFim }: ComVigencia, hoje: Dia): SituacaoDoContrato {
  const dataEfeito = diaDeCalendarioOuVazio(vigenciaFim) || null
  if (status === 'Encerrado')
    return { situacao: 'encerrado', texto: 'Marcado como encerrado', dataEfeito, desmobilizar: true, alerta: false }
  if (status === 'Suspenso') return { situacao: 'suspenso', texto: 'Suspenso', desmobilizar: false, alerta: true }
  if (!dataEfeito || dataEfeito >= hoje)
    return { situacao: 'ativo', texto: 'Ativo', desmobilizar: false, alerta: false }
  const texto = `Vigência venceu em ${diaBr(dataEfeito)} e o contrato segue ativo — renove ou encerre`
  return { situacao: 'vencido', texto, dataEfeito, desmobilizar: false, alerta: true }
}

export function situacaoDoContrato(
  contrato: ComVigencia,
  encerramentos: readonly EncerramentoDeContrato[],
  hoje: Dia,
): SituacaoDoContrato {
  const [ultimo] = doMaisNovo(encerramentos)
  if (ultimo?.tipo !== 'concluido' && ultimo?.tipo !== 'notificado')
    return situacaoPeloCadastro(contratoNoMes(contrato, hoje), hoje)
  const dataEfeito = diaDeCalendarioOuVazio(ultimo.dataEfeito) || null
  const saindo = { dataEfeito, desmobilizar: true, alerta: false }
  if (ultimo.tipo === 'concluido')
    return { ...saindo, situacao: 'encerrado', texto: `Encerrado em ${diaBr(dataEfeito ?? ultimo.quando)}` }
  if (dataEfeito && dataEfeito < hoje) {
    const texto = `Deveria ter encerrado em ${diaBr(dataEfeito)} — confirme o encerramento e recolha`
    return { ...saindo, situacao: 'encerrado', texto, alerta: true }
  }
  const ate = dataEfeito ? ` — opera até ${diaBr(dataEfeito)}` : ''
  return { ...saindo, situacao: 'encerrando', texto: `Encerramento notificado${ate}` }
}

/** Se, no dia, o contrato já não vale. O fim que já se confirmou pode ainda estar por vir. */
export function acabaAntes(contrato: ComVigencia, encerramentos: readonly EncerramentoDeContrato[], dia: Dia): boolean {
  const { situacao, dataEfeito } = situacaoDoContrato(contrato, encerramentos, dia)
  const confirmado = !!ultimoDiaDeServico(encerramentos)
  const fim = confirmado ? contratoAteOEncerramento(contrato, encerramentos).vigenciaFim : dataEfeito
  return fim ? fim < dia : situacao === 'encerrado'
}

export function contratosADesmobilizar<C extends ComVigencia & { id: string }>(
  contratos: readonly C[],
  encerramentos: ReadonlyMap<string, readonly EncerramentoDeContrato[]>,
  hoje: Dia,
): { contrato: C; leitura: SituacaoDoContrato }[] {
  return contratos
    .map(contrato => ({ contrato, leitura: situacaoDoContrato(contrato, encerramentos.get(contrato.id) ?? [], hoje) }))
    .filter(({ leitura }) => leitura.desmobilizar)
    .sort((a, b) => (a.leitura.dataEfeito ?? '9999').localeCompare(b.leitura.dataEfeito ?? '9999'))
}

/** O último dia de serviço do contrato encerrado: o notificado ou, sem ele, o da confirmação. Vazio no que não se encerrou. */
export function ultimoDiaDeServico(encerramentos: readonly EncerramentoDeContrato[]): Dia | '' {
  const registros = doMaisNovo(encerramentos)
  const [ultimo] = registros
  if (ultimo?.tipo !== 'concluido') return ''
  const anterior = registros.find(({ tipo }) => tipo !== 'concluido')
  const notificado = anterior?.tipo === 'notificado' ? anterior.dataEfeito : null
  return diaDeCalendarioOuVazio(ultimo.dataEfeito || notificado) || diaNoFuso(ultimo.quando)
}

/** O último dia de serviço do contrato que se confirme agora ter acabado: o `escrito` nele, o notificado ou, sem nenhum, hoje. */
export const ultimoDiaSeConfirmar = (encerramentos: readonly EncerramentoDeContrato[], escrito?: Dia | ''): Dia =>
  ultimoDiaDeServico([
    ...encerramentos,
    { contratoId: '', tipo: 'concluido', quando: agoraEmISO(), dataEfeito: escrito || null },
  ])

/** O que descansava quando se encerrou não trabalhou até ao fim. */
const semOFim = (era: ComVigencia | null | undefined): Contrato['status'] =>
  era?.status === 'Suspenso' ? 'Suspenso' : 'Ativo'

/**
 * O contrato como o faturamento deve vê-lo. Confirmar o fim não mexe no status nem na vigência, que são tudo o que ele lê: sem este
 * corte, o contrato encerrado seria cobrado para sempre. E marcado também como "Encerrado", vale até ao mesmo dia.
 */
export function contratoAteOEncerramento<C extends ComVigencia>(
  contrato: C,
  encerramentos: readonly EncerramentoDeContrato[],
): C {
  const corte = ultimoDiaDeServico(encerramentos)
  if (!corte) return contrato
  const fim = diaDeCalendarioOuVazio(contrato.vigenciaFim)
  const { status } = contrato
  return {
    ...contrato,
    ...((!fim || corte < fim) && { vigenciaFim: corte }),
    ...(status === 'Encerrado' && { status: semOFim(doMaisNovo(encerramentos)[0]?.contratoEra) }),
  }
}

/** Se alguém o encerrou, e o último dia dele já passou. O que só chegou ao fim da vigência talvez continue. */
export function encerrouAntes(contrato: ComVigencia, encerramentos: readonly EncerramentoDeContrato[], dia: Dia) {
  const { status, vigenciaFim = '' } = contratoAteOEncerramento(contrato, encerramentos)
  return ultimoDiaDeServico(encerramentos) ? vigenciaFim < dia : status === 'Encerrado'
}

/**
 * O que a situação escrita no contrato faz ao fim dele: confirma-o, ou volta atrás. Nada, no que já se tinha encerrado e só agora
 * passa a "Encerrado".
 */
export function atoDaSituacao(
  era: Contrato['status'],
  fica: Contrato['status'],
  encerramentos: readonly EncerramentoDeContrato[],
): 'concluido' | 'revertido' | null {
  const confirmado = !!ultimoDiaDeServico(encerramentos)
  if (era === fica || (fica === 'Encerrado') === confirmado) return null
  if (fica === 'Encerrado') return 'concluido'
  return era === 'Encerrado' ? 'revertido' : null
}

/** Como fica quem volta atrás: suspenso, se o estava, e até quando valia, se foi o último dia de serviço que mudou a vigência. */
export function contratoSeVoltarAtras(
  { status, vigenciaFim = '' }: ComVigencia,
  encerramentos: readonly EncerramentoDeContrato[],
): ComVigencia {
  const [{ dataEfeito = null, contratoEra = null } = {}] = doMaisNovo(encerramentos)
  return {
    status: status === 'Encerrado' ? semOFim(contratoEra) : status,
    vigenciaFim: contratoEra && dataEfeito === vigenciaFim ? (contratoEra.vigenciaFim ?? '') : vigenciaFim,
  }
}

/** Prolongar a vigência não desfaz o fim que se registrou: o contrato parecia renovado, e não se cobrava mais. */
export function avisoDoFimRegistrado(
  era: ComVigencia,
  fica: ComVigencia,
  encerramentos: readonly EncerramentoDeContrato[],
): string | null {
  const [ultimo] = doMaisNovo(encerramentos)
  const [fim = '', antes = ''] = [fica.vigenciaFim, era.vigenciaFim]
  const prolonga = fim !== antes && (!fim || fim > (ultimo?.dataEfeito ?? ''))
  return ultimo && ultimo.tipo !== 'revertido' && prolonga
    ? 'Este contrato tem um encerramento registrado, e só se fatura até ele. Para renovar, aperte também “Voltar atrás”, em “Vigência”, na ficha dele.'
    : null
}

/** Encerrado sem se saber até que dia, o último mês não se cobraria de ninguém. */
const encerradoSemFim = (contrato: ComVigencia, encerramentos: readonly EncerramentoDeContrato[]): boolean =>
  contrato.status === 'Encerrado' &&
  !diaDeCalendarioOuVazio(contratoAteOEncerramento(contrato, encerramentos).vigenciaFim)

/** Encerra-o sem o último dia de serviço, ou tira-lho. O que já se guardou sem ele ainda pode mudar no resto. */
export const perdeOUltimoDia = (
  antes: ComVigencia | null,
  depois: ComVigencia,
  encerramentos: readonly EncerramentoDeContrato[],
): boolean => encerradoSemFim(depois, encerramentos) && !(antes && encerradoSemFim(antes, encerramentos))

export const SEM_ULTIMO_DIA = 'Escreva o último dia do serviço: fatura-se até ele.'

export function contratosAteOEncerramento<C extends ComVigencia & { id: string }>(
  contratos: readonly C[],
  encerramentos: readonly EncerramentoDeContrato[],
): C[] {
  const doContrato = agruparPor(encerramentos, ({ contratoId }) => contratoId)
  return contratos.map(contrato => contratoAteOEncerramento(contrato, doContrato.get(contrato.id) ?? []))
}
