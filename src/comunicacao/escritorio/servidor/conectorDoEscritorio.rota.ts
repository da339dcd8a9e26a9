/*
 * Receives what the office computer's program posts and hands each request to the module that
 * stores it or picks the next job. `atender` takes the action from the end of the path; pairing
 * trades a code for a key, and every other action first turns the Bearer key into the environment
 * it works on. Bodies are checked with zod before they reach a handler, and a malformed one
 * becomes an `invalid-argument` error.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { lerJsonDeFora } from '@nuvem/comum/json'
import { type ContextoPublico, enderecoWeb, type ProvaDoPedido } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { finalDoTelefone } from '../../conversas/telefone'
import { CAMINHO_DO_CONECTOR, type Pulso } from '../protocolo'
import type { EstadoDaConexaoQr, EstadoDoConector } from '../tipos'
import { rotulosDoConector } from '../waQrMotor/conector'
import { contarDesfecho, esquecerDesconexao, proximoPedido } from './fila'
import { anotarNoHistorico } from './historico'
import { lugarDe } from './lugares'
import { ambienteDoPrograma, apagarQr, guardarQr, parear } from './pareamento'
import { anotarMembros, guardarMensagemQueVeio } from './receber'

const curto = z.string().trim().max(200)
/**
 * The trim comes before the minimum, so a text of spaces alone is refused.
 */
const endereco = curto.min(1)
const motivo = z.string().max(500).optional()

/**
 * The accepted states are the keys of `rotulosDoConector`; a state added there is accepted here
 * too.
 */
const umPulso = z.object({
  estado: z.enum(Object.keys(rotulosDoConector) as [EstadoDaConexaoQr]),
  numeroFinal: curto.optional(),
  qr: z.string().max(2_000).optional(),
})

const umDesfecho = z.object({
  id: endereco,
  estado: z.enum(['enviado', 'erro', 'incerta']),
  motivo,
  jid: endereco.optional(),
  link: z.url({ protocol: /^https$/ }).optional(),
  reserva: z.object({ estado: z.enum(['ok', 'convite', 'falhou']), motivo }).optional(),
})

const MAIOR_TEXTO = 10_000
/**
 * A long text is cut, not refused: 12,000 characters keep the first 10,000. Refusing it would
 * reject the whole batch it came in.
 */
const umaMensagem = z.object({
  id: endereco,
  jid: endereco,
  em: curto,
  numero: curto.optional(),
  autor: curto.optional(),
  nomePerfil: curto.optional(),
  nomeDoGrupo: curto.optional(),
  minha: z.boolean().optional(),
  texto: z.string().transform(texto => texto.slice(0, MAIOR_TEXTO)),
})

const DESLIGADO: ReadonlySet<EstadoDaConexaoQr> = new Set(['desconectado', 'encerrada', 'aguardando-qr'])

/** O que se conta da conexão, e não a cada meio minuto: só quando muda. */
async function anotarPulso(contexto: ContextoPublico, ambiente: string, { estado, numeroFinal, qr }: Pulso) {
  const { banco } = contexto
  const espera = estado === 'aguardando-qr'
  // Yields the state as it was before this pulse, or null when there is none; the QR step below
  // depends on that earlier value.
  const antes = await banco.transacao(async t => {
    const caminho = lugarDe(ambiente, 'wa_qr_estado')
    const atual = await t.ler<EstadoDoConector>(caminho)
    if (!atual) return null
    // While connected, a pulse without a number keeps the digits already saved. In any other state
    // they are emptied.
    const final = estado === 'conectado' ? finalDoTelefone(numeroFinal) || (atual.numeroFinal ?? '') : ''
    t.mesclar(caminho, { estado, pulsoEm: agoraEmISO(), numeroFinal: final })
    if (atual.estado !== estado && DESLIGADO.has(estado)) await esquecerDesconexao(t, ambiente)
    // Recorded only on entering or leaving `conectado`: from `conectado` to `desconectado` it is,
    // from `aguardando-qr` to `encerrada` it is not.
    if (atual.estado !== estado && [atual.estado, estado].includes('conectado'))
      anotarNoHistorico(
        t,
        ambiente,
        { uid: '', nome: atual.computador ?? 'Computador do escritório' },
        { acao: 'numero', detalhe: [rotulosDoConector[estado], final && `final ${final}`].filter(Boolean).join(' · ') },
      )
    return atual
  })
  // A code is stored while the program waits for it to be read. Once the earlier state was waiting
  // and this pulse has none to store, the old code is deleted.
  if (espera && qr) await guardarQr(contexto, ambiente, qr)
  else if (antes?.estado === 'aguardando-qr') await apagarQr(contexto, ambiente)
}

type Acao = (contexto: ContextoPublico, ambiente: string, corpo: unknown) => Promise<unknown>

const ACOES: Readonly<Record<string, Acao>> = {
  pulso: (contexto, ambiente, corpo) => anotarPulso(contexto, ambiente, umPulso.parse(corpo)),
  proximo: async (contexto, ambiente) => ({ pedido: await proximoPedido(contexto, ambiente) }),
  desfecho: (contexto, ambiente, corpo) => contarDesfecho(contexto, ambiente, umDesfecho.parse(corpo)),
  async mensagens(contexto, ambiente, corpo) {
    // One message is finished before the next begins, so they are stored in the order they came.
    for (const veio of z.object({ mensagens: z.array(umaMensagem).max(200) }).parse(corpo).mensagens)
      await guardarMensagemQueVeio(contexto, ambiente, veio)
  },
  membros: (contexto, ambiente, corpo) =>
    anotarMembros(contexto, ambiente, z.object({ grupo: endereco, numeros: z.array(curto).max(2_000) }).parse(corpo)),
}

const responder = (dados: unknown, status = 200) => Response.json(dados, { status })

const umPareamento = z.object({ codigo: z.string().max(100), computador: curto.min(1).max(60) })

async function quemFala({ headers }: ProvaDoPedido, contexto: ContextoPublico): Promise<string> {
  // A missing header becomes an empty key, which goes through the same lookup as any other.
  const chave = headers.get('authorization')?.replace(/^Bearer /i, '') ?? ''
  const ambiente = await ambienteDoPrograma(contexto, chave)
  // O programa sai do WhatsApp e espera por um código novo.
  if (!ambiente) throw new ErroDaNuvem('unauthenticated', 'Este computador não está pareado.')
  return ambiente
}

async function atender(contexto: ContextoPublico, pedido: Request): Promise<Response> {
  const acao = new URL(pedido.url).pathname.split('/').at(-1)!
  // Handled ahead of `quemFala`, because a computer that is pairing has no key yet.
  if (acao === 'parear') {
    const { codigo, computador } = umPareamento.parse(lerJsonDeFora(await pedido.text()))
    return responder({ chave: await parear(contexto, codigo, computador) })
  }
  const ambiente = await quemFala(pedido, contexto)
  // The name comes from the address, so only the table's own entries count; `constructor` gets the
  // 404 like any unknown action.
  const fazer = Object.hasOwn(ACOES, acao) && ACOES[acao]
  if (!fazer) return responder({ erro: 'O servidor não conhece este pedido.' }, 404)
  // Handlers that return nothing still answer with an empty JSON object.
  return responder((await fazer(contexto, ambiente, lerJsonDeFora(await pedido.text()))) ?? {})
}

/** Por aqui fala o programa do computador do escritório. */
export default enderecoWeb({
  caminho: CAMINHO_DO_CONECTOR,
  metodos: ['POST'],
  corpoMaximo: 3 * 1_048_576,
  quemManda: quemFala,
  async executar(pedido, contexto) {
    try {
      return await atender(contexto, pedido)
    } catch (erro) {
      // Covers the schemas of pairing and of the other actions alike; any other error goes on
      // unchanged.
      if (erro instanceof z.ZodError) throw new ErroDaNuvem('invalid-argument', 'O pedido do programa está malformado.')
      throw erro
    }
  },
})
