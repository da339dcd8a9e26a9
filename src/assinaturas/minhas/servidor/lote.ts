/*
 * Signs many documents with one confirmed code and one signature. comecarLote checks the choice,
 * spends the code and stores a batch whose items all start in 'espera'. continuarLote is then
 * called as often as needed, each time signing for about two seconds and writing the outcomes
 * back. The stored batch is the state both share: contact, network data and signature are fixed at
 * the start and reused for each item. The CPF and the drawing are dropped once no item waits.
 */
import { buffer } from 'node:stream/consumers'
import { ErroDaNuvem, recusa, recusarSe } from '@nuvem/comum/erros'
import type { Registro, Transacao } from '@nuvem/servidor/banco'
import type { Contexto, Meios } from '@nuvem/servidor/funcoes/funcao'
import type { DestinoDoLink } from '@nuvem/servidor/links'
import { soDigitos } from '@/data/texto/basico'
import { lerDesenho } from '../../assinar/servidor/imagemAssinada'
import { responder } from '../../assinar/servidor/responder'
import type { AcoesDoLote, AndamentoDoLote, AssinaturaFeita } from '../../contratos'
import { respostasPossiveis, tituloDo } from '../../envelope/situacao'
import { caminhoDoEnvelope } from '../../servidor/caminhos'
import { contatoPor } from '../../servidor/mandarCodigo'
import type { AssinaturaGuardada, RespostaGuardada } from '../../servidor/provas'
import type { CanalDoCodigo, Envelope } from '../../tipos'
import { cabeNoLote } from '../loteRegras'
import { chavesDoAtor, type MeuDocumento, minhaVez } from './meusDocumentos'

/**
 * signatarioId is for the server's own use: andamento strips it before answering the page.
 */
type Item = AndamentoDoLote['itens'][number] & { signatarioId: string }

/** Coleção `assinaturas_lotes`: página nenhuma a lê, e some dias depois. */
export interface LoteGuardado {
  uid: string
  criadoEm: string
  canal: CanalDoCodigo
  /**
   * Fixed when the code is confirmed; assinarUm refuses a signer whose contact has changed since
   * then.
   */
  contato: string
  /**
   * Taken when the batch starts and reused for each signature, even if a later call comes from
   * another network.
   */
  rede: NonNullable<RespostaGuardada['rede']>
  /** O desenho fica num arquivo até o lote terminar. */
  assinatura: AssinaturaGuardada
  /**
   * Digits only, or null when nothing was typed; cleared when the last item is settled.
   */
  cpf: string | null
  itens: Item[]
}

export const colecaoDosLotes = (ambiente: string) => `orgs/${ambiente}/assinaturas_lotes` as const
/**
 * The nightly routine deletes batches older than this, and continuing one after that ends in
 * not-found.
 */
export const DIAS_DO_LOTE = 7
const caminhoDoLote = (ambiente: string, id: string) => `${colecaoDosLotes(ambiente)}/${id}` as const
const caminhoDoDesenho = (ambiente: string, id: string) => `orgs/${ambiente}/assinaturas/lotes/${id}.png`

/**
 * The target is the account: neither the batch id nor the list of documents is part of it.
 */
export const destinoDoLote = (ambiente: string, uid: string): DestinoDoLink => ({
  ambiente,
  finalidade: 'lote-de-assinaturas',
  alvo: uid,
})

const MINUTOS_DA_SESSAO = 1
/** Quanto uma chamada assina antes de responder: a página mostra o andamento, e uma queda custa pouco. */
const FOLEGO_MS = 2_000

const emAberto = ({ itens }: Pick<LoteGuardado, 'itens'>) => itens.filter(({ estado }) => estado === 'espera')

/**
 * Finished means nothing is left in 'espera', failures included: two signed and one failed out of
 * three give terminou true, assinados 2 and naoAssinados 1.
 */
function andamento({ id, itens }: Registro<LoteGuardado>): AndamentoDoLote {
  const quantos = (estado: Item['estado']) => itens.filter(item => item.estado === estado).length
  return {
    loteId: id,
    terminou: !quantos('espera'),
    total: itens.length,
    assinados: quantos('assinado'),
    naoAssinados: quantos('falhou'),
    itens: itens.map(({ signatarioId: _, ...item }) => item),
  }
}

/** Os que ainda se podem assinar deste modo, na ordem em que se pediram. */
export async function lerEscolhidos(
  { banco, ator }: Pick<Contexto, 'banco' | 'ator'>,
  ids: readonly string[],
): Promise<MeuDocumento[]> {
  const chaves = chavesDoAtor(ator)
  const agora = new Date().toISOString()
  // The Set drops repeated ids and keeps the first of each, and Promise.all keeps that order, so
  // posicao later follows the request.
  const lidos = await Promise.all([...new Set(ids)].map(id => banco.ler<Envelope>(caminhoDoEnvelope(ator.orgId, id))))
  // Documents that are gone, or whose turn has passed, drop out silently; the request is refused
  // only when none is left.
  const escolhidos = lidos.flatMap(envelope => {
    const eu = envelope && minhaVez(envelope, chaves, agora)
    return envelope && eu && cabeNoLote(envelope, eu) ? [{ envelope, eu }] : []
  })
  recusarSe(!escolhidos.length && 'Estes documentos já não esperam pela sua assinatura. Atualize a lista.')
  return escolhidos
}

/** O contato que todos confirmam por este canal. */
export function contatoDe([primeiro, ...outros]: readonly MeuDocumento[], canal: CanalDoCodigo): string {
  // An empty list gives '' and is refused just below, like a contact that is missing.
  const contato = primeiro ? contatoPor(primeiro.eu, canal) : ''
  recusarSe(
    (!contato || !outros.every(({ eu }) => contatoPor(eu, canal) === contato)) &&
      'Estes documentos não se confirmam pelo mesmo contato. Atualize a lista e escolha de novo.',
  )
  return contato
}

function conferirNome({ nome }: Extract<AssinaturaFeita, { tipo: 'digitada' }>): AssinaturaGuardada {
  // Spaces are collapsed before measuring, so '  A   B ' becomes 'A B', whose 3 characters just
  // pass.
  const limpo = nome.replace(/\s+/g, ' ').trim()
  recusarSe((limpo.length < 3 || limpo.length > 80) && 'Digite o seu nome completo.')
  return { tipo: 'digitada', nome: limpo }
}

export async function lerLote(
  { banco, ator }: Pick<Contexto, 'ator'> & { banco: Pick<Transacao, 'ler'> },
  id: string,
): Promise<Registro<LoteGuardado> | null> {
  const lote = await banco.ler<LoteGuardado>(caminhoDoLote(ator.orgId, id))
  // Another account's batch reads as absent, exactly like one that does not exist.
  return lote?.uid === ator.uid ? lote : null
}

/** Repetido com o mesmo id, porque a resposta se perdeu, devolve o lote que já começou. */
export async function comecarLote(
  contexto: Contexto,
  pedido: AcoesDoLote['comecar']['pede'],
): Promise<AndamentoDoLote> {
  const { ator, banco, codigos, origem: ip, navegador: userAgent, arquivos } = contexto
  const { loteId, canal, codigo, envelopes, assinatura } = pedido
  const ambiente = ator.orgId
  // Has to come before the code is checked: the first call already spent it, so a retry would be
  // refused there.
  const jaComecou = await lerLote(contexto, loteId)
  if (jaComecou) return andamento(jaComecou)

  recusarSe(!pedido.leu && 'Marque a caixa de leitura.')
  recusarSe(!pedido.aceitouOsTermos && 'Marque a caixa de concordância com a assinatura eletrônica.')
  const escolhidos = await lerEscolhidos(contexto, envelopes)
  const contato = contatoDe(escolhidos, canal)
  const cpf = soDigitos(pedido.cpfDigitado) || null
  // Only documents with the 'cpf' factor are compared, but one mismatch stops the whole batch.
  recusarSe(
    escolhidos.some(({ eu }) => eu.fatores.includes('cpf') && soDigitos(eu.cpf) !== cpf) &&
      'O CPF digitado não é o do cadastro. Confira os números, ou fale com quem enviou.',
  )
  const desenho = assinatura.tipo === 'desenhada' ? lerDesenho(assinatura.png) : null
  const caminho = caminhoDoDesenho(ambiente, loteId)
  const guardada =
    assinatura.tipo === 'desenhada' ? ({ tipo: 'desenhada', caminho } as const) : conferirNome(assinatura)

  // Contact, CPF, drawing and typed name are checked above, so a mistake in them does not cost the
  // person the code.
  await codigos.conferir(destinoDoLote(ambiente, ator.uid), contato, codigo, MINUTOS_DA_SESSAO, ip)
  // The file goes first, so a stored batch does not point to a drawing that failed to save.
  if (desenho) await arquivos.guardar({ caminho, bytes: desenho.bytes, tipo: 'image/png' })
  const lote: LoteGuardado = {
    uid: ator.uid,
    criadoEm: new Date().toISOString(),
    canal,
    contato,
    rede: { ip, ...(userAgent && { userAgent }) },
    assinatura: guardada,
    cpf,
    itens: escolhidos.map(({ envelope, eu }, i) => ({
      envelopeId: envelope.id,
      signatarioId: eu.id,
      posicao: i + 1,
      titulo: tituloDo(envelope),
      estado: 'espera',
    })),
  }
  await banco.criar(caminhoDoLote(ambiente, loteId), lote)
  return andamento({ ...lote, id: loteId })
}

async function assinaturaDe({ arquivos }: Meios, { assinatura }: LoteGuardado): Promise<AssinaturaFeita> {
  // A typed signature is stored in the shape responder takes; a drawing has to be turned back into
  // a PNG data URL.
  if (assinatura.tipo !== 'desenhada') return assinatura
  const guardado = await arquivos.ler(assinatura.caminho)
  const bytes = await buffer(await arquivos.abrir(guardado))
  return { tipo: 'desenhada', png: `data:image/png;base64,${bytes.toString('base64')}` }
}

/** O documento já não deixa assinar, e tentar de novo daria no mesmo; o resto é do servidor, e passa. */
const E_DO_DOCUMENTO: ReadonlySet<string> = new Set([
  'failed-precondition',
  'invalid-argument',
  'not-found',
  'permission-denied',
])

async function assinarUm(
  contexto: Contexto,
  lote: Registro<LoteGuardado>,
  { envelopeId, signatarioId, posicao }: Item,
  assinatura: AssinaturaFeita,
): Promise<Pick<Item, 'estado' | 'motivo'>> {
  const { ator, banco } = contexto
  const { id: loteId, canal, contato, rede, cpf, itens } = lote
  // Read outside the try, so a failed read reaches the caller instead of marking the item as
  // failed.
  const envelope = await banco.ler<Envelope>(caminhoDoEnvelope(ator.orgId, envelopeId))
  const eu = envelope?.signatarios?.find(({ id }) => id === signatarioId)
  try {
    // Entretanto, a pessoa pode ter sido trocada por outra, com o mesmo lugar no documento.
    if (!envelope || !eu || contatoPor(eu, canal) !== contato)
      throw recusa('Este documento já não espera pela sua assinatura.')
    const { documentos = [], modo = 'assinatura' } = envelope
    // No code is asked here, because comecarLote already proved the contact. Reading and agreement
    // are true for the same reason: without them the batch would not exist.
    await responder(
      contexto,
      {
        ambiente: ator.orgId,
        envelopeId,
        signatarioId,
        codigo: { canal, contato },
        rede,
        lote: { loteId, posicao, total: itens.length },
      },
      {
        resposta: respostasPossiveis(modo, eu)[0]!,
        hashesVistos: documentos.map(({ hashOriginal }) => hashOriginal),
        leuODocumento: true,
        aceitouOsTermos: true,
        assinatura,
        rubrica: null,
        textos: {},
        cpfDigitado: eu.fatores.includes('cpf') ? cpf : null,
        motivo: null,
        diasMarcados: [],
        paginasVistas: 0,
        segundos: 0,
      },
    )
    return { estado: 'assinado' }
  } catch (erro) {
    if (erro instanceof ErroDaNuvem && E_DO_DOCUMENTO.has(erro.code)) return { estado: 'falhou', motivo: erro.message }
    // This leaves continuarLote before its transaction, so items settled in the same call stay in
    // 'espera' and are tried again next time.
    throw erro
  }
}

/** Assina os seguintes. O que uma queda deixou por anotar repete-se, e um documento já assinado não se assina outra vez. */
export async function continuarLote(contexto: Contexto, loteId: string): Promise<AndamentoDoLote> {
  const { ator, banco, arquivos } = contexto
  const lote = await lerLote(contexto, loteId)
  if (!lote) throw new ErroDaNuvem('not-found', 'Este lote já terminou há dias. Escolha de novo o que ainda falta.')
  const espera = emAberto(lote)
  // Returns before the signature is loaded, because a finished batch may no longer have its
  // drawing.
  if (!espera.length) return andamento(lote)
  const assinatura = await assinaturaDe(contexto, lote)
  const prontos = new Map<string, Pick<Item, 'estado' | 'motivo'>>()
  const ate = Date.now() + FOLEGO_MS
  // The clock is read after each item, so a call settles at least one unless it throws. At 900 ms
  // each, the third ends at 2,700 ms and stops the loop.
  for (const item of espera) {
    prontos.set(item.envelopeId, await assinarUm(contexto, lote, item, assinatura))
    if (Date.now() > ate) break
  }
  const depois = await banco.transacao(async t => {
    // Outra janela pode estar a continuar o mesmo lote.
    const atual = (await lerLote({ banco: t, ator }, loteId)) ?? lote
    // Only items still waiting take a result, so what another window wrote stands. Items this call
    // did not reach have no entry in the Map and stay as they are.
    const itens = atual.itens.map(item =>
      item.estado === 'espera' ? { ...item, ...prontos.get(item.envelopeId) } : item,
    )
    const terminou = !emAberto({ itens }).length
    // The CPF goes in the same write that settles the last item, so no finished batch keeps it.
    t.atualizar(caminhoDoLote(ator.orgId, loteId), { itens, ...(terminou && { cpf: null }) })
    return { ...atual, itens }
  })
  // Runs after the transaction, because a retry would still need the drawing if that write failed.
  // A failed delete is ignored: the signatures are already recorded.
  if (!emAberto(depois).length && lote.assinatura.tipo === 'desenhada')
    await arquivos.apagar(lote.assinatura.caminho).catch(() => {})
  return andamento(depois)
}
