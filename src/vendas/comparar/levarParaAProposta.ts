import { ehMapa } from '@nuvem/comum/valores'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { inteiro, inteiroPositivo } from '@/data/texto/numeros'
import type { RegimeDaProposta } from '@/folha/parametros/formacaoDoPreco'
import { ehRegime } from '../precos/parametros'
import type { Armamento, ItemDaProposta } from '../precos/tipos'
import { mesesDoPrazo } from '../precos/viradasDaJornada'
import { itemDoTurno, type OpcaoDeEscala } from './compararEscalas'
import type { PostoAComparar } from './encaixeDaEscala'
import { type Cenario, type Comparacoes, postoDoCenario } from './useComparacao'

/** O parâmetro com que a tela de propostas se abre. */
export const PARAMETRO_DO_COMPARADOR = 'doComparador'

/** As pessoas da escala, inteiras e repartidas pelos turnos. */
export function itensParaAProposta(opcao: OpcaoDeEscala, posto: PostoAComparar): ItemDaProposta[] {
  const { cabe, turnos, titulares, tipo } = opcao
  if (!cabe || !turnos.length) return []
  const pessoas = Math.max(1, Math.ceil(opcao.pessoas - 1e-9))
  const partes = turnos.map(turno => Math.floor((pessoas * turno.titulares) / titulares))
  let sobram = pessoas - partes.reduce((soma, parte) => soma + parte, 0)
  for (let i = 0; sobram > 0; i = (i + 1) % partes.length, sobram--) partes[i]!++
  return turnos.flatMap((turno, i) => {
    const quantidade = partes[i]!
    if (!quantidade) return []
    const horasExtrasMes = inteiro(turno.horasExtrasMes)
    return { ...itemDoTurno(tipo, posto, turno, quantidade), ...(horasExtrasMes > 0 && { horasExtrasMes }) }
  })
}

/** O que a comparação conta no preço e os postos da proposta não levam. */
export const SO_NA_COMPARACAO = {
  feriado: 'o feriado trabalhado',
  intervalo: 'o intervalo pago',
  extras: 'as horas extras sem arredondar',
  fracao: 'as frações de pessoa',
  turnos: 'as pessoas repartidas por igual entre os turnos',
} as const

type SoNaComparacao = keyof typeof SO_NA_COMPARACAO
const SO_LA = Object.keys(SO_NA_COMPARACAO) as SoNaComparacao[]

export interface EscalaParaAProposta {
  itens: ItemDaProposta[]
  empresaId?: string
  regime?: RegimeDaProposta
  /** O nome da escala comparada. */
  escala: string
  inicioVigencia?: Mes
  prazoContratoMeses?: number
  /** A da biblioteca. */
  convencaoId?: string
  precoMensalCentavos?: number
  soNaComparacao?: SoNaComparacao[]
}

/** Uma das escalas comparadas, com o que fez o preço dela. */
export function escalaParaAProposta(
  opcao: OpcaoDeEscala,
  cenario: Cenario,
  { convencaoNaoServe }: Pick<Comparacoes, 'convencaoNaoServe'>,
): EscalaParaAProposta {
  const itens = itensParaAProposta(opcao, postoDoCenario(cenario))
  const { turnos, pessoas, precoMensalCentavos } = opcao
  const contou: Record<SoNaComparacao, boolean> = {
    feriado: turnos.some(({ feriadoHorasMes }) => feriadoHorasMes),
    intervalo: turnos.some(({ intervaloIndenizadoHorasMes }) => intervaloIndenizadoHorasMes),
    extras: turnos.some(({ horasExtrasMes = 0 }) => !Number.isInteger(horasExtrasMes)),
    fracao: !Number.isInteger(pessoas),
    turnos: itens.length < turnos.length || new Set(itens.map(({ quantidade }) => quantidade)).size > 1,
  }
  return {
    itens,
    escala: opcao.tipo,
    inicioVigencia: cenario.contrato,
    prazoContratoMeses: mesesDoPrazo(cenario.prazo),
    soNaComparacao: SO_LA.filter(motivo => contou[motivo]),
    ...(cenario.empresa && { empresaId: cenario.empresa }),
    ...(ehRegime(cenario.regime) && { regime: cenario.regime }),
    // A que não cobre a função não fez o preço, e o cliente leria na proposta o sindicato de outra categoria.
    ...(cenario.convencao && !convencaoNaoServe && { convencaoId: cenario.convencao }),
    ...(precoMensalCentavos !== null && { precoMensalCentavos }),
  }
}

/** `propostaId` é a que mandou comparar, e que recebe os postos; sem ela, começa-se outra. */
export const enderecoDaProposta = (escala: EscalaParaAProposta, propostaId?: string | null): string =>
  `/app/propostas?${new URLSearchParams({
    ...(propostaId && { proposta: propostaId }),
    [PARAMETRO_DO_COMPARADOR]: JSON.stringify(escala),
  })}`

/** O comparador, já com o que a proposta sabe do contrato. */
export const enderecoDoComparador = (propostaId: string, cenario: Partial<Cenario>): string =>
  `/app/comparar-escalas?${new URLSearchParams(
    Object.entries({ proposta: propostaId, ...cenario }).flatMap(([campo, valor]) =>
      valor ? [[campo, String(valor)]] : [],
    ),
  )}`

const ARMAMENTOS: readonly unknown[] = ['desarmado', 'nao-letal', 'armado'] satisfies Armamento[]

/** Um endereço pode vir de qualquer lugar: só passa o que a comparação manda, e no tipo certo. */
function lerItem(item: unknown): ItemDaProposta[] {
  if (!ehMapa(item) || typeof item.cargo !== 'string') return []
  const quantidade = Number(item.quantidade)
  if (!(Number.isFinite(quantidade) && quantidade > 0)) return []
  const texto = (valor: unknown) => (typeof valor === 'string' ? valor : undefined)
  const numero = (valor: unknown) => inteiroPositivo(valor) || undefined
  const lido: ItemDaProposta = {
    cargo: item.cargo,
    quantidade,
    modo: 'pessoas',
    jornada: texto(item.jornada) ?? '12x36',
    horaInicio: texto(item.horaInicio),
    horaFim: texto(item.horaFim),
    periculosidade: item.periculosidade === true || undefined,
    insalubridadePct: numero(item.insalubridadePct),
    armamento: ARMAMENTOS.includes(item.armamento) ? (item.armamento as Armamento) : undefined,
    vtDiaCentavos: numero(item.vtDiaCentavos),
    horasExtrasMes: numero(item.horasExtrasMes),
    coberturaNasPessoas: item.coberturaNasPessoas === true || undefined,
    todosOsDias: item.todosOsDias === true || undefined,
  }
  return [lido]
}

function lerJson(texto: string): unknown {
  try {
    return JSON.parse(texto)
  } catch {
    return null
  }
}

type ComId = readonly { id: string }[]

interface Cadastros {
  empresas: ComId
  convencoes: ComId
}

/** O que a tela de propostas recebeu; nula quando não há posto nenhum para levar. */
export function lerDoComparador(texto: string, { empresas, convencoes }: Cadastros): EscalaParaAProposta | null {
  const recebido = lerJson(texto)
  if (!ehMapa(recebido) || !Array.isArray(recebido.itens)) return null
  const itens = recebido.itens.flatMap(lerItem)
  if (!itens.length) return null
  const { inicioVigencia, soNaComparacao } = recebido
  const umDos = (registros: ComId, recebida: unknown) => registros.find(({ id }) => id === recebida)?.id
  const empresaId = umDos(empresas, recebido.empresaId)
  const convencaoId = umDos(convencoes, recebido.convencaoId)
  const precoMensalCentavos = inteiroPositivo(recebido.precoMensalCentavos)
  return {
    itens,
    escala: typeof recebido.escala === 'string' ? recebido.escala : itens[0]!.jornada,
    ...(empresaId && { empresaId }),
    ...(ehRegime(recebido.regime) && { regime: recebido.regime }),
    ...(ehMes(inicioVigencia) && { inicioVigencia }),
    ...(inteiroPositivo(recebido.prazoContratoMeses) && {
      prazoContratoMeses: mesesDoPrazo(recebido.prazoContratoMeses),
    }),
    ...(convencaoId && { convencaoId }),
    ...(precoMensalCentavos && { precoMensalCentavos }),
    ...(Array.isArray(soNaComparacao) && { soNaComparacao: SO_LA.filter(motivo => soNaComparacao.includes(motivo)) }),
  }
}
