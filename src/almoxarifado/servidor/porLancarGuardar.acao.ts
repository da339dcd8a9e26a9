/*
 * Keeps a document that was made offline until someone posts or denies it, without touching stock.
 * The destination is checked for the day the thing happened, the photo is stored, and a
 * transaction then writes the waiting record and its trail entry. The document's idempotency key
 * is also the record's id, which lets a device send the same document again without harm.
 */
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { tamanhoMaximoDaFoto } from '@/data/fotos/limites'
import { horaAceita } from '@/data/offline/horaDoAparelho'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { caminhoDaFotoDoMomento } from '../comprovar/caminhoDaFoto'
import { fotosDoMomento } from '../comprovar/quemVeAsFotos'
import { instanteDoNegocio } from '../saldos/instante'
import type { DocumentoParaGravar, DocumentoPorLancar } from '../tiposDoMaterial'
import { acaoDoAlmoxarifado } from './acao'
import { destinoNoDia, PESSOA_APAGADA } from './destino'
import { documentoParaGravar } from './entradas'
import { semProva } from './gravarDocumento'

const FOTO = /^data:image\/jpeg;base64,([\w+/]+=*)$/
/**
 * Base64 spends four characters on three bytes, so a limit of 3000 bytes would give 4000
 * characters, plus 100 to leave room for the data prefix and padding.
 */
const MAIOR_FOTO = Math.ceil((tamanhoMaximoDaFoto * 4) / 3) + 100

/** Só no lugar das que esta pessoa tira, e uma vez. */
async function guardarFoto(
  { arquivos, ator }: Contexto,
  { fotoComprovacao }: DocumentoParaGravar,
  tiradaPor: string,
  foto: string,
): Promise<void> {
  const { caminho = '' } = fotoComprovacao ?? {}
  const [, fotoId = ''] = /\/([\w-]{1,100})\.jpg$/.exec(caminho) ?? []
  const [, base64] = FOTO.exec(foto) ?? []
  // The path sent is compared with one rebuilt from the actor's organisation, the author and the
  // photo id, so a photo cannot land in another place.
  if (!base64 || caminho !== caminhoDaFotoDoMomento(ator.orgId!, 'almoxarifado', tiradaPor, fotoId))
    throw recusa('A foto não é deste documento.')
  const envio = { caminho, bytes: Buffer.from(base64, 'base64'), tipo: 'image/jpeg', porUid: ator.uid }
  await arquivos.guardar(envio, fotosDoMomento('almox_por_lancar'))
}

/** Não pede nenhum direito: quem o manda pode ser só quem usa agora o aparelho, e nada muda no estoque. */
export default acaoDoAlmoxarifado({
  entrada: z.object({ documento: documentoParaGravar, feitoPorUid: umId, foto: z.string().max(MAIOR_FOTO).optional() }),
  async executar({ documento, feitoPorUid, foto }, contexto) {
    const { ator, banco } = contexto
    if (ator.role === 'Cliente' || ator.role === 'Dispositivo')
      throw new ErroDaNuvem('permission-denied', 'Seu acesso não abre o almoxarifado.')
    if (!documento.quando) throw recusa('Só se guarda o que esperou pela internet.')
    const raiz = `orgs/${ator.orgId}`
    const chave = documento.chaveIdempotencia
    const feitoEm = instanteDoNegocio(horaAceita(documento.quando, new Date()))
    const [conferido, autor] = await Promise.all([
      documento.destino && destinoNoDia(contexto, documento.destino, feitoEm.slice(0, 10)),
      banco.ler<{ nome?: string }>(`${raiz}/usuarios/${feitoPorUid}`),
    ])
    // This comes before the transaction, so a refused photo leaves no waiting record. For an
    // erased person the photo is not stored, and the document is kept through semProva.
    if (foto && conferido?.destino !== PESSOA_APAGADA) await guardarFoto(contexto, documento, feitoPorUid, foto)
    return banco.transacao(async t => {
      // The key may already be posted or still waiting. A denied record also stays in
      // almox_por_lancar, so sending it again returns the same id and does not reopen it.
      const jaChegou = await Promise.all(
        ['almox_documentos', 'almox_por_lancar'].map(colecao => t.ler(`${raiz}/${colecao}/${chave}`)),
      )
      if (jaChegou.some(Boolean)) return { id: chave }
      const { uid, nome } = ator
      // The author and the sender are recorded apart, because the device may have changed hands.
      // An author without a name on file gets an empty one.
      const guardado: Omit<DocumentoPorLancar, 'id'> = {
        documento: conferido?.destino === PESSOA_APAGADA ? semProva(documento) : documento,
        destino: conferido?.destino ?? null,
        feitoPor: feitoPorUid === uid ? { uid, nome } : { uid: feitoPorUid, nome: autor?.nome ?? '' },
        feitoEm,
        enviadoPor: { uid, nome },
        negado: null,
      }
      t.criar(`${raiz}/almox_por_lancar/${chave}`, guardado)
      const { documento: _, ...naTrilha } = guardado
      anotarNaTrilha(t, ator, {
        acao: 'criacao',
        colecao: 'almox_por_lancar',
        docId: chave,
        antes: null,
        depois: naTrilha,
      })
      return { id: chave }
    })
  },
})
