/*
 * Defines the API providers, the shape of the stored settings and attempts, and the rule on
 * whether an order can be sent this way. `impedimento` tests the refusals in order and returns the
 * sentence of the first that applies; `podeEnviarPelaApi` turns an empty sentence into permission.
 * The current time comes in as an argument, so the rule gives the same answer for the same input.
 */
import type { Autoria, CabecalhoDoPedido } from '../../pedidos/tipos'

export const ENVIOS = 'beneficios_envios'
export const AJUSTES_DA_API = 'beneficios_api'

export type AmbienteDaApi = 'producao' | 'homologacao'

export interface ProvedorDeApi {
  nome: string
  envioReal: boolean
  porQue: string
}

/**
 * Keyed by the id orders carry in `operadora`. `porQue` is the sentence shown to the user when
 * `envioReal` is false.
 */
export const PROVEDORES_DE_API: ReadonlyMap<string, ProvedorDeApi> = new Map([
  [
    'flash',
    {
      nome: 'Flash',
      envioReal: false,
      porQue: 'este sistema ainda não envia pedidos pela API da Flash — use a planilha.',
    },
  ],
])

/** Na demonstração, quem responde é o próprio servidor, e o nome o diz. */
export function provedorDaApi(fornecedora: string, ensaio = false): ProvedorDeApi | undefined {
  // An unknown provider stays `undefined` even in rehearsal. For 'flash' in rehearsal the result
  // is a new object named "Flash (ensaio)" with `envioReal` true; the table entry is not changed.
  const provedor = PROVEDORES_DE_API.get(fornecedora)
  return provedor && ensaio ? { nome: `${provedor.nome} (ensaio)`, envioReal: true, porQue: '' } : provedor
}

/** Coleção `beneficios_api`. A credencial fica no cofre. */
export interface AjusteDaApi {
  id: string
  empresaId: string
  fornecedora: string
  temCredencial: boolean
  ligado: boolean
  ambiente: AmbienteDaApi
  ensaio?: boolean
}

/**
 * Whoever reads or writes a setting has to build the id here: company `abc` with 'flash' gives
 * `abc_flash`.
 */
export const idDoAjusteDaApi = (empresaId: string, fornecedora: string): string => `${empresaId}_${fornecedora}`

/** Coleção `beneficios_envios`, com o id do pedido: a última tentativa. */
export interface EnvioDaApi extends Autoria {
  id: string
  empresaId: string
  estado: 'enviando' | 'criado' | 'incerto' | 'falhou'
  ambiente?: AmbienteDaApi
  motivo: string | null
  orderGroupCode: string | null
}

export const LIMITE_DO_ENVIO_MS = 10 * 60_000

/**
 * The stored state is left alone; the change exists just in the reading. An 'enviando' attempt
 * from 10:00:00 is still under way at 10:09:59 and uncertain from 10:10:00 on.
 */
export const estadoDoEnvio = ({ estado, em }: Pick<EnvioDaApi, 'estado' | 'em'>, agoraMs: number) =>
  estado === 'enviando' && agoraMs - Date.parse(em) >= LIMITE_DO_ENVIO_MS ? 'incerto' : estado

interface PedidoDeEnvio {
  provedor: ProvedorDeApi | undefined
  pedido: Pick<CabecalhoDoPedido, 'beneficio' | 'estado' | 'envio'>
  ajuste: Pick<AjusteDaApi, 'temCredencial' | 'ligado' | 'ambiente'> | null
  envioAnterior: Pick<EnvioDaApi, 'estado' | 'em' | 'ambiente'> | null
  agoraMs: number
}

const ONDE = 'em Parâmetros DP → Dados das operadoras.'

/**
 * Order decides which reason the user reads: first the provider, then the order, the company's
 * setting, and finally earlier sendings. An empty string means nothing stands in the way.
 */
function impedimento({ provedor, pedido, ajuste, envioAnterior, agoraMs }: PedidoDeEnvio): string {
  if (!provedor) return 'esta fornecedora não tem API — use o arquivo ou a planilha.'
  const { nome, envioReal, porQue } = provedor
  if (!envioReal) return porQue
  if (pedido.beneficio === 'VT') return 'a API só recebe VR e VA.'
  if (pedido.estado !== 'aprovado') return 'só se envia pela API um pedido APROVADO (e ainda não marcado como enviado).'
  if (!ajuste?.temCredencial)
    return `falta a credencial da API da ${nome} desta empresa — um administrador cadastra ${ONDE}`
  if (!ajuste.ligado)
    return `o envio pela API da ${nome} está DESLIGADO para esta empresa — um administrador liga ${ONDE}`
  if (pedido.envio?.numeroOperadora)
    return `este pedido já foi registrado como enviado à ${nome} (pedido ${pedido.envio.numeroOperadora}) — mandar pela API seria comprar duas vezes.`
  // A 'falhou' attempt matches none of the cases below, so the order can be sent again.
  const anterior = envioAnterior && estadoDoEnvio(envioAnterior, agoraMs)
  if (anterior === 'enviando') return 'já há um envio em andamento deste pedido.'
  if (anterior === 'incerto')
    return 'o último envio ficou INCERTO (ou parou no meio): confira no portal da fornecedora se o pedido existe; um administrador libera nova tentativa.'
  // A test order does not block the real purchase: created in homologação with the setting now in
  // production, it passes. With the setting still in homologação it is refused, as is an attempt
  // with no recorded `ambiente`, which does not count as a test.
  const foiTeste = envioAnterior?.ambiente === 'homologacao'
  if (anterior === 'criado' && (!foiTeste || ajuste.ambiente !== 'producao'))
    return `este pedido já foi criado na ${nome} pela API${foiTeste ? ' (homologação)' : ''} — não se envia duas vezes.`
  return ''
}

export function podeEnviarPelaApi(pedido: PedidoDeEnvio): { pode: boolean; motivo: string } {
  const motivo = impedimento(pedido)
  return { pode: !motivo, motivo }
}
