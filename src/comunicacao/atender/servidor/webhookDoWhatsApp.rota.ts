/*
 * Answers the public address the WhatsApp platform calls. The last segment of the path names the
 * environment, whose secrets are needed before anything else is looked at. A GET is the platform's
 * check of the address; a POST must carry a signature matching its raw bytes, and its events are
 * then stored for later processing.
 */
import { createHmac, timingSafeEqual } from 'node:crypto'
import { lerJsonDeFora } from '@nuvem/comum/json'
import { ehMapa } from '@nuvem/comum/valores'
import { type ContextoPublico, enderecoWeb } from '@nuvem/servidor/funcoes/funcao'
import { idDoResumo, resumoDe } from '@nuvem/servidor/segredos'
import { ehIdDeAmbiente } from '@/sessao/ajustes'
import { SEGREDOS_DA_CONEXAO } from '../../conversas/conexao'
import { CAMINHO_DO_WEBHOOK } from '../webhook'
import { caminhoDaConexao } from './conta'
import { type EventoDoWhatsApp, lerEventos } from './eventos'
import type { SegredosDoWhatsApp } from './plataforma'

/** A plataforma junta muitas mensagens num aviso só. */
const MAIOR_AVISO = 3 * 1_048_576

/**
 * timingSafeEqual throws on buffers of different lengths. Comparing digests instead of the strings
 * themselves lets a missing header, read as an empty string, simply fail to match.
 */
const iguais = (a: string, b: string): boolean =>
  timingSafeEqual(Buffer.from(resumoDe(a), 'base64url'), Buffer.from(resumoDe(b), 'base64url'))

const responder = (status: number, texto = '') =>
  new Response(texto, { status, headers: { 'content-type': 'text/plain' } })

/** A plataforma confere o endereço antes de o usar. */
function conferencia({ searchParams }: URL, { verifyToken }: SegredosDoWhatsApp): Response {
  // The challenge goes back as plain text, as the platform expects, and only when both the mode
  // and the token match.
  const veio = searchParams.get('hub.verify_token') ?? ''
  const confere = searchParams.get('hub.mode') === 'subscribe' && iguais(veio, verifyToken)
  return confere ? responder(200, searchParams.get('hub.challenge') ?? '') : responder(403)
}

/**
 * The prefix and the hex form follow the x-hub-signature-256 header, so the two strings can be
 * compared whole.
 */
const assinaturaDe = (bytes: Uint8Array, appSecret: string): string =>
  `sha256=${createHmac('sha256', appSecret).update(bytes).digest('hex')}`

/** Guarda cada notícia pelo id dela, e responde: a plataforma repete o que demora, e quem trabalha é o gatilho. */
async function guardar({ banco }: ContextoPublico, ambiente: string, eventos: EventoDoWhatsApp[]): Promise<void> {
  await banco.transacao(async t => {
    for (const evento of eventos) {
      const caminho = `orgs/${ambiente}/wa_eventos/${idDoResumo(evento.chave)}` as const
      // An event already stored is left as it is, so a repeated notice does not overwrite it.
      if (!(await t.ler(caminho))) t.gravar(caminho, evento)
    }
  })
}

export default enderecoWeb({
  caminho: CAMINHO_DO_WEBHOOK,
  metodos: ['GET', 'POST'],
  corpoMaximo: MAIOR_AVISO,
  quemManda: 'pelos-bytes',
  async executar(pedido, contexto) {
    const url = new URL(pedido.url)
    const ambiente = url.pathname.split('/').at(-1)
    // An id of the wrong shape never reaches the vault, and gets the same 403 as an environment
    // without secrets.
    const segredos =
      ehIdDeAmbiente(ambiente) && (await contexto.cofre.ler<SegredosDoWhatsApp>(ambiente, SEGREDOS_DA_CONEXAO))
    // Quem não conhece o segredo não fica a saber que empresas há aqui.
    if (!segredos) return responder(403)
    if (pedido.method === 'GET') return conferencia(url, segredos)

    // The signature covers the exact bytes received, so they are checked before being parsed; text
    // rebuilt from the JSON could differ and no longer match.
    const bytes = new Uint8Array(await pedido.arrayBuffer())
    const assinatura = pedido.headers.get('x-hub-signature-256') ?? ''
    if (!iguais(assinatura, assinaturaDe(bytes, segredos.appSecret))) return responder(403)
    const aviso = lerJsonDeFora(Buffer.from(bytes).toString())
    const conexao = await contexto.banco.ler(caminhoDaConexao(ambiente))
    // A disconnected number or a body that is not a map stores nothing but still gets 200, so the
    // platform does not keep repeating it.
    if (conexao?.conectado && ehMapa(aviso))
      await guardar(contexto, ambiente, lerEventos(aviso, conexao.phoneNumberId, Date.now()))
    return responder(200)
  },
})
