import type { DetalheDaOcorrencia, Ferias, Ocorrencia } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import type { CalendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { calendarioDoMes } from '@/data/calendario/feriados'
import { pluralizar } from '@/data/texto/basico'
import { escalaSemRegra, folgaNoFeriado } from '@/escalas/jornada/escala'
import { periodoNaData } from '@/escalas/jornada/escalaZerada'
import { folgaNaData, jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import type { Lotacao } from '@/escalas/tipos'
import { periodoDasFerias } from '@/folha/ferias/periodos'
import type { ExcecaoDeAusencia, MotivoDeAusencia, TratamentoDeAusencia } from '../tipos'
import { ehDiaRemoto, lerTrabalhoRemoto } from '../trabalhoRemoto'
import { aplicarExcecao, motivoDoVale, ROTULOS_DAS_AUSENCIAS, TUDO_DA } from './ausencias'

const FORA_DO_VINCULO = { 'antes-da-admissao': 'antes da admissão', 'depois-do-desligamento': 'depois da saída' }
type ForaDoVinculo = keyof typeof FORA_DO_VINCULO
type MotivoDoDia = MotivoDeAusencia | ForaDoVinculo

export interface DiaDoBeneficio {
  data: Dia
  vt: boolean
  vr: boolean
  va: boolean
}

export interface DescontoDeDias {
  motivo: MotivoDoDia
  dias: number
  tiraVT: number
  tiraVR: number
  tiraVA: number
  rotulo: string
  porque: string
}

/** Os dias do mês que devem dar transporte, refeição e alimentação, antes de o mês acontecer. */
export interface DiasDoBeneficio {
  competencia: Mes
  /** Contados na escala, estimados pelos dias do perfil, ou nem uma coisa nem outra. */
  origem: 'escala' | 'perfil' | 'nenhuma'
  /** Os de escala com vínculo; vazia quando estimados. */
  dias: DiaDoBeneficio[]
  vt: number
  vr: number
  va: number
  descontos: DescontoDeDias[]
  avisos: string[]
  explicacaoVT: string
  explicacaoVR: string
  explicacaoVA: string
}

export interface PedidoDosDias {
  competencia: Mes
  escala: Lotacao | null
  ficha: Pick<Funcionario, 'admissao' | 'desligamentoEm' | 'trabalhoRemoto'>
  calendario: CalendarioDoPosto
  ferias: readonly Ferias[]
  ocorrencias: readonly (Ocorrencia & Partial<Pick<DetalheDaOcorrencia, 'motivo'>>)[]
  diasMesPerfil: number | undefined
  /** Os dias de transporte da ficha, para quando a escala não diz. */
  diasMesVT?: number | null
  tratamento: Readonly<Record<MotivoDeAusencia, TratamentoDeAusencia>>
  contratoDoPosto?: ExcecaoDeAusencia | null
}

const diasDoMes = (mes: Mes): Dia[] => {
  const ultimo = Number(ultimoDiaDoMes(mes).slice(8))
  return Array.from({ length: ultimo }, (_, i) => `${mes}-${String(i + 1).padStart(2, '0')}`)
}

function ausenciasPorDia({ ferias, ocorrencias }: PedidoDosDias): (dia: Dia) => MotivoDeAusencia | null {
  const deFerias = ferias.flatMap(registro => periodoDasFerias(registro) ?? [])
  // Uma falta não se prevê: ela se acerta depois, no mês seguinte.
  const previstas = ocorrencias.filter(({ status }) => status !== 'Falta')
  return dia => {
    if (deFerias.some(({ inicio, fim }) => dia >= inicio && dia <= fim)) return 'ferias'
    const ausencia = previstas.find(({ data, dataFim }) => dia >= data && dia <= (dataFim ?? data))
    return ausencia ? motivoDoVale(ausencia) : null
  }
}

const foraDoVinculo = ({ ficha }: PedidoDosDias, dia: Dia): ForaDoVinculo | null => {
  if (ficha.admissao && dia < ficha.admissao) return 'antes-da-admissao'
  return ficha.desligamentoEm && dia > ficha.desligamentoEm ? 'depois-do-desligamento' : null
}

interface DiaTratado extends DiaDoBeneficio {
  motivo: MotivoDoDia | null
  porque: string
}

/** O que cada dia dá: sem vínculo, nada; ausente ou em casa, o que a convenção e o contrato do posto deixarem. */
function tratarDias(pedido: PedidoDosDias, dias: readonly Dia[], avisos: string[]): DiaTratado[] {
  const ausencia = ausenciasPorDia(pedido)
  const remoto = lerTrabalhoRemoto(pedido.ficha.trabalhoRemoto, avisos)
  return dias.map(data => {
    const fora = foraDoVinculo(pedido, data)
    if (fora) return { data, vt: false, vr: false, va: false, motivo: fora, porque: 'fora do vínculo' }
    const motivo = ausencia(data) ?? (ehDiaRemoto(remoto, data) ? 'remoto' : null)
    const regra = pedido.contratoDoPosto
    const { vt, vr, va, porque } = motivo
      ? aplicarExcecao(pedido.tratamento[motivo], motivo, { regra, origem: 'contrato do posto' })
      : TUDO_DA
    return { data, vt, vr, va: va ?? vr, motivo, porque }
  })
}

const rotuloDoMotivo = (motivo: MotivoDoDia): string =>
  Object.hasOwn(FORA_DO_VINCULO, motivo)
    ? FORA_DO_VINCULO[motivo as ForaDoVinculo]
    : ROTULOS_DAS_AUSENCIAS[motivo as MotivoDeAusencia]

function descontosDosDias(dias: readonly DiaTratado[]): DescontoDeDias[] {
  const porMotivo = new Map<MotivoDoDia, DescontoDeDias>()
  for (const { motivo, vt, vr, va, porque } of dias) {
    if (!motivo || (vt && vr && va)) continue
    const desconto = porMotivo.get(motivo) ?? {
      ...{ motivo, porque, dias: 0, tiraVT: 0, tiraVR: 0, tiraVA: 0 },
      rotulo: rotuloDoMotivo(motivo),
    }
    desconto.dias++
    if (!vt) desconto.tiraVT++
    if (!vr) desconto.tiraVR++
    if (!va) desconto.tiraVA++
    porMotivo.set(motivo, desconto)
  }
  return [...porMotivo.values()]
}

function contarNaEscala(pedido: PedidoDosDias, escala: Lotacao): DiasDoBeneficio {
  const { competencia, calendario } = pedido
  const { feriados } = calendarioDoMes(competencia, calendario)
  const folgaFeriado = (dia: Dia) =>
    feriados.has(dia) && folgaNoFeriado(jornadaNaData(escala, dia).tipoJornada, calendario)
  const avisos: string[] = []
  const deEscala = diasDoMes(competencia).filter(dia => !folgaNaData(escala, dia) && !folgaFeriado(dia))
  const tratados = tratarDias(pedido, deEscala, avisos)
  const descontos = descontosDosDias(tratados)
  const explicar = (vale: 'vt' | 'vr' | 'va', tira: 'tiraVT' | 'tiraVR' | 'tiraVA') => {
    const tirados = descontos.filter(desconto => desconto[tira]).map(d => ` − ${d[tira]} de ${d.rotulo}`)
    const de = pluralizar(deEscala.length, 'dia de escala', 'dias de escala')
    return `${de}${tirados.join('')} = ${tratados.filter(dia => dia[vale]).length}`
  }
  return {
    competencia,
    origem: 'escala',
    dias: tratados.filter(({ motivo }) => !motivo || !Object.hasOwn(FORA_DO_VINCULO, motivo)),
    vt: tratados.filter(({ vt }) => vt).length,
    vr: tratados.filter(({ vr }) => vr).length,
    va: tratados.filter(({ va }) => va).length,
    descontos,
    avisos,
    explicacaoVT: explicar('vt', 'tiraVT'),
    explicacaoVR: explicar('vr', 'tiraVR'),
    explicacaoVA: explicar('va', 'tiraVA'),
  }
}

/** Sem escala que diga os dias, o número sai do perfil, na proporção dos dias de calendário disponíveis. */
function diasEstimados(pedido: PedidoDosDias, motivoDaEscala: string): DiasDoBeneficio {
  const { competencia, diasMesPerfil = 0 } = pedido
  const avisos: string[] = []
  const doMes = diasDoMes(competencia)
  const comEscala = doMes.filter(dia => !periodoNaData(pedido.escala?.escalaZerada, dia))
  const tratados = tratarDias(pedido, comEscala, avisos)
  const estimar = (disponiveis: number, porMes = diasMesPerfil) => Math.round((porMes * disponiveis) / doMes.length)
  const [comVT, diasMesVT] = [tratados.filter(({ vt }) => vt).length, pedido.diasMesVT || diasMesPerfil]
  const [comVR, comVA] = [tratados.filter(({ vr }) => vr).length, tratados.filter(({ va }) => va).length]
  const explicar = (disponiveis: number, porMes = diasMesPerfil) =>
    porMes
      ? `${porMes} dia(s)/mês cadastrados × ${disponiveis} de ${doMes.length} dias de calendário disponíveis = ${estimar(disponiveis, porMes)} (estimativa)`
      : 'sem escala e sem "dias por mês" cadastrado = 0'
  avisos.push(
    diasMesPerfil
      ? `Dias ESTIMADOS: ${motivoDaEscala}, então o número saiu do "dias por mês" cadastrado, na proporção dos dias de calendário disponíveis. Corrija a lotação para a conta ser dia a dia.`
      : `Dias do mês indefinidos: ${motivoDaEscala} e nenhum "dias por mês" no perfil de benefício ou na ficha — nenhum dia foi comprado. Corrija a lotação ou o perfil.`,
  )
  return {
    competencia,
    origem: diasMesPerfil ? 'perfil' : 'nenhuma',
    dias: [],
    vt: estimar(comVT, diasMesVT),
    vr: estimar(comVR),
    va: estimar(comVA),
    descontos: descontosDosDias(tratados),
    avisos,
    explicacaoVT: explicar(comVT, diasMesVT),
    explicacaoVR: explicar(comVR),
    explicacaoVA: explicar(comVA),
  }
}

export function diasDoBeneficio(pedido: PedidoDosDias): DiasDoBeneficio {
  const { escala, competencia } = pedido
  if (!escala) return diasEstimados(pedido, 'a pessoa não tem escala')
  // Sem regra todo dia seria de trabalho: basta um trecho assim para o mês não se poder contar.
  const semRegra = diasDoMes(competencia)
    .map(dia => jornadaNaData(escala, dia))
    .find(escalaSemRegra)
  if (!semRegra) return contarNaEscala(pedido, escala)
  const { tipoJornada } = semRegra
  return diasEstimados(
    pedido,
    tipoJornada ? `a escala "${tipoJornada}" não diz que dias se trabalha` : 'a pessoa não tem escala',
  )
}

/** Por que não há nenhum dia; nulo quando há. */
export function porQueZeroDias(dias: DiasDoBeneficio, vale: 'vr' | 'va'): string | null {
  if (dias[vale] > 0) return null
  if (dias.origem === 'nenhuma') return dias.avisos.at(-1) ?? 'dias do mês indefinidos'
  const tira = vale === 'vr' ? 'tiraVR' : 'tiraVA'
  const descontos = dias.descontos.filter(desconto => desconto[tira]).sort((a, b) => b.dias - a.dias)
  if (dias.origem === 'escala' && !dias.dias.length && !descontos.length)
    return 'a escala não tem nenhum dia de trabalho neste mês'
  if (descontos.length)
    return `${descontos.map(desconto => `${desconto[tira]} dia(s) ${desconto.rotulo}`).join(', ')} — ${descontos[0]!.porque}`
  return vale === 'vr' ? dias.explicacaoVR : dias.explicacaoVA
}
