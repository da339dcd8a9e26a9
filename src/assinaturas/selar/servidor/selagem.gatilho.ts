/*
 * Builds and stores the final PDF once an envelope enters the 'selando' state. The trigger reads
 * the envelope again, paraSelar gathers files, proofs and settings into one request, a separate
 * job makes the PDFs, and selar stores them before pointing the envelope at them. Two runs may
 * overlap, so the state is checked again at the moment of writing, and the run that loses removes
 * its own files. A failure leaves a message on the envelope and waits for a new request.
 */
import { buffer } from 'node:stream/consumers'
import { rastroDoErro } from '@nuvem/servidor/falhas'
import { gatilho, type Meios } from '@nuvem/servidor/funcoes/funcao'
import { linkDaVerificacao, situacaoAtual, tituloDo } from '../../envelope/situacao'
import { caminhoDoEnvelope, pdfNovoDoEnvelope } from '../../servidor/caminhos'
import { remetenteDo } from '../../servidor/cartas'
import { lerConfig } from '../../servidor/config'
import { naMesa } from '../../servidor/naMesa'
import type { ProvasDoSignatario } from '../../servidor/provas'
import type { ArquivoFinal, Envelope } from '../../tipos'
import { carimbosDoEnvelope } from './carimbosDoEnvelope'
import { lacreDaPlataforma, nomeNoCertificado } from './lacreDaPlataforma'
import { motivoDoLacre, registroDeAssinaturas } from './registro'
import type { ParaSelar, PdfPronto } from './selarDocumento.trabalho'

const FALHOU = 'O PDF final não pôde ser montado. Tente finalizar de novo; se repetir, avise o suporte.'

/**
 * The job receives bytes and plain values, so all reading of the database and storage happens
 * here. A null lacre makes it return the PDFs unsigned.
 */
async function paraSelar(meios: Meios, ambiente: string, envelope: Envelope): Promise<ParaSelar> {
  const { arquivos, banco, ajustes } = meios
  const { id, documentos = [], digital, codigoVerificacao = '' } = envelope
  const [guardadas, { cpfNoCarimbo }, remetente, lacre] = await Promise.all([
    banco.buscar<ProvasDoSignatario>(`orgs/${ambiente}/assinaturas_provas`, { filtros: [['envelopeId', '==', id]] }),
    lerConfig(banco, ambiente),
    remetenteDo(meios, ambiente),
    lacreDaPlataforma(meios),
  ])
  // A file that cannot be read rejects here, which ends the whole run in the catch of executar.
  const lerBytes = async (caminho: string) =>
    new Uint8Array(await buffer(await arquivos.abrir(await arquivos.ler(caminho))))
  const provas = new Map(guardadas.map(dela => [dela.signatarioId, dela]))

  const carimbos = carimbosDoEnvelope(envelope, provas, cpfNoCarimbo)
  const registro = registroDeAssinaturas({
    envelope,
    provas,
    cpfNoCarimbo,
    empresa: remetente.empresa,
    enderecoDaVerificacao: ajustes.enderecoPublico
      ? `${ajustes.enderecoPublico}${linkDaVerificacao(codigoVerificacao)}`
      : null,
  })
  // The same drawing can appear in a stamp and in the report, so the paths of both are gathered
  // and each file is read once.
  const marcas = [...carimbos, ...registro.blocos].flatMap(um => ('marca' in um ? um.marca : []))
  const desenhos = new Map<string, Uint8Array>()
  for (const marca of marcas)
    if ('desenho' in marca && !desenhos.has(marca.desenho)) desenhos.set(marca.desenho, await lerBytes(marca.desenho))

  // Stamps carry the drawing's bytes in place of its path, while the report keeps paths and finds
  // them in desenhos. The lookup cannot miss, because marcas included these same stamps.
  return {
    titulo: tituloDo(envelope),
    empresa: remetente.empresa,
    arquivos: await Promise.all(documentos.map(async ({ id, caminho }) => ({ id, bytes: await lerBytes(caminho) }))),
    carimbos: carimbos.map(({ marca, ...carimbo }) => ({
      ...carimbo,
      marca: 'desenho' in marca ? { desenho: desenhos.get(marca.desenho)! } : marca,
    })),
    registro,
    desenhos,
    digital: digital?.assinaturas ? await lerBytes(digital.caminho) : null,
    lacre: lacre && { ...lacre, motivo: motivoDoLacre(envelope) },
  }
}

async function guardar({ arquivos }: Meios, caminho: string, { bytes, hash }: PdfPronto) {
  await arquivos.guardar({ caminho, bytes, tipo: 'application/pdf' })
  return { caminho, hash, bytes: bytes.length }
}

async function selar(meios: Meios, ambiente: string, envelope: Envelope): Promise<void> {
  const { banco, arquivos, trabalhos } = meios
  const { id } = envelope
  const pedido = await paraSelar(meios, ambiente, envelope)
  const prontos = await trabalhos.fazer<typeof import('./selarDocumento.trabalho')>('selarDocumento', pedido, {
    ambiente,
  })
  // Stored before the envelope changes, so that the envelope does not name a file that is not
  // there yet.
  const final = await guardar(meios, pdfNovoDoEnvelope(ambiente, id, 'final'), prontos.final)
  const digital = prontos.digital && (await guardar(meios, pdfNovoDoEnvelope(ambiente, id, 'digital'), prontos.digital))
  const lacre = pedido.lacre && { titular: nomeNoCertificado(pedido.lacre.titular) }
  const ficou = await naMesa(banco, ambiente, id, ({ envelope: atual, agora }) => {
    // Outra tentativa chegou antes, ou o documento foi cancelado.
    if (situacaoAtual(atual, agora) !== 'selando') return false
    const selado: Pick<ArquivoFinal, 'em' | 'lacre'> = { em: agora, ...(lacre && { lacre }) }
    atual.final = { ...final, ...selado }
    if (digital && atual.digital) atual.digital = { ...atual.digital, ...digital, ...selado }
    atual.erroNaSelagem = null
    return true
  })
  const semLacre = digital && envelope.digital
  // The winner discards the signed file that its new copy replaced; the loser discards the two it
  // has just stored. This must follow naMesa, whose result says which files are still in use.
  for (const sobra of ficou ? [semLacre] : [final, digital]) if (sobra) await arquivos.apagar(sobra.caminho)
}

/** Todos responderam: o PDF final sai numa linha à parte, e pode sair de novo se falhar. */
export default gatilho<Envelope>({
  colecao: 'assinaturas',
  // Comparing selagemPedidaEm keeps the trigger from answering its own writes: recording an error
  // leaves that field alone, so it does not start another attempt. A retry has to change it.
  quando: ({ antes, depois }) =>
    depois?.situacao === 'selando' && depois.selagemPedidaEm !== antes?.selagemPedidaEm && !depois.final,
  async executar({ ambiente, id }, meios) {
    const { banco, registro } = meios
    // The event may be older than the envelope, so the current one is read and its state checked
    // before the costly work.
    const envelope = await banco.ler<Envelope>(caminhoDoEnvelope(ambiente, id))
    if (!envelope || situacaoAtual(envelope, new Date().toISOString()) !== 'selando') return
    try {
      await selar(meios, ambiente, envelope)
    } catch (erro) {
      registro.error({ ambiente, envelope: id, erro: rastroDoErro(erro) }, 'o PDF final não saiu')
      // The state stays 'selando', which lets a later request try again. The error's details go to
      // the log, and the envelope gets the fixed text.
      await naMesa(banco, ambiente, id, ({ envelope: atual, anotar }) => {
        atual.erroNaSelagem = FALHOU
        anotar({ tipo: 'falha_na_selagem' })
      })
    }
  },
})
