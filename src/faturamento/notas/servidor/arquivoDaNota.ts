/*
 * Produces the file of an authorised nota for download. The XML is the source of both formats: it
 * is handed over as it is, or read by lerNfse and drawn as a PDF.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Banco } from '@nuvem/servidor/banco'
import type { NotaFiscalServico as Nota } from '../../tipos'
import type { TipoDeArquivoDaNota } from '../tipos'
import { caminhoDosXmls, type XmlsDaNota } from './guardados'
import { lerNfse } from './lerNfse'
import { nfseDeEnsaio } from './nfseDeEnsaio'
import { xmlDaDps } from './xmlDaNota'

/**
 * A real nota uses the stored nfse; a simulated one has its XML rebuilt from its own data on each
 * request. undefined means there is no authorised XML, which the caller turns into a refusal.
 */
async function xmlAutorizado(banco: Pick<Banco, 'ler'>, raiz: string, nota: Nota): Promise<string | undefined> {
  const { chaveAcesso, numeroNfse, autorizadaEm } = nota
  if (!nota.simulada) return (await banco.ler<XmlsDaNota>(caminhoDosXmls(raiz, nota.id)))?.nfse
  if (!chaveAcesso || !numeroNfse || !autorizadaEm) return undefined
  return nfseDeEnsaio(xmlDaDps(nota, autorizadaEm), {
    chaveAcesso,
    numeroNfse,
    autorizadaEm,
    prestador: nota.prestador.razaoSocial,
    municipio: nota.servico.municipioPrestacaoNome,
    issPct: nota.valores.issPct,
  })
}

export async function arquivoDaNota(
  banco: Pick<Banco, 'ler'>,
  raiz: string,
  nota: Nota,
  tipo: TipoDeArquivoDaNota,
): Promise<{ nome: string; contentType: string; bytes: Buffer }> {
  const xml = await xmlAutorizado(banco, raiz, nota)
  if (!xml) throw recusa('Esta nota não foi autorizada, e por isso não tem arquivo.')
  const nome = `NFS-e ${nota.numeroNfse}${nota.ambiente === 'producao' ? '' : ' TESTE'}.${tipo}`
  if (tipo === 'xml') return { nome, contentType: 'application/xml', bytes: Buffer.from(xml) }
  // Loaded on demand, so a request for XML does not load the PDF code.
  const { pdfDaNota } = await import('./pdfDaNota')
  // The situation comes from the nota and not from the XML, which was written at authorisation and
  // does not tell of a later cancellation.
  return { nome, contentType: 'application/pdf', bytes: pdfDaNota(lerNfse(xml), nota.situacao) }
}
