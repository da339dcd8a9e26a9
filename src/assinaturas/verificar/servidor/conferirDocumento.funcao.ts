/*
 * Answers the public check: given a code it tells what may be shown of the document, and given a
 * hash too it tells which of the document's files has it. acharDocumento goes from the code to its
 * record and from there to the envelope. oQueSeConta then reduces the envelope to the public
 * fields, and qualArquivo compares the hash. A deleted document keeps only its code record,
 * answered with ELIMINADO and the date of deletion.
 */
import type { Banco } from '@nuvem/servidor/banco'
import { funcaoPublica } from '@nuvem/servidor/funcoes/funcao'
import { redeDe, Tentativas } from '@nuvem/servidor/tentativas'
import { z } from 'zod'
import type { ArquivoConferido, ConferirDocumento, DocumentoConferido } from '../../contratos'
import { estaNaLixeira } from '../../envelope/guarda'
import {
  assinaPelaEmpresa,
  codigoNormalizado,
  nomeDe,
  participantes,
  situacaoAtual,
  tituloDo,
} from '../../envelope/situacao'
import type { CodigoDoDocumento } from '../../servidor/apagarDeVez'
import { caminhoDoCodigo, caminhoDoEnvelope } from '../../servidor/caminhos'
import { remetenteDo } from '../../servidor/cartas'
import type { Envelope } from '../../tipos'

/** Um código não se adivinha; isto só segura quem insiste. */
const errosPorOrigem = new Tentativas(60, 10 * 60_000, 'resource-exhausted')

/**
 * Fills the fields the contract asks for when there is no envelope to read. executar puts the real
 * date over eliminadoEm, and the page tests that date before using anything else.
 */
const ELIMINADO: DocumentoConferido = {
  titulo: '',
  empresa: '',
  modo: 'assinatura',
  situacao: 'cancelado',
  criadoEm: '',
  concluidoEm: null,
  pessoas: [],
  lacre: null,
  digital: { assinaturas: 0 },
  naLixeira: false,
  eliminadoEm: null,
}

/**
 * Compares exactly, so the hash must come in lower case. If one hash fits more than one file, the
 * first test wins, with final ahead of the others.
 */
function qualArquivo({ final, digital, documentos = [] }: Envelope, hash: string): ArquivoConferido {
  if (final?.hash === hash) return 'final'
  // Antes do fim, o arquivo das assinaturas digitais ainda muda.
  if (final && digital?.assinaturas && digital.hash === hash) return 'digital'
  return documentos.some(({ hashOriginal }) => hashOriginal === hash) ? 'original' : null
}

/** Sem contatos nem CPF: quem tem o código pode ser qualquer um a quem mostraram o papel. */
function oQueSeConta(envelope: Envelope, empresa: string): DocumentoConferido {
  const { modo = 'assinatura', criadoEm = '', concluidoEm = null, final } = envelope
  const pessoas = participantes(envelope)
  // Fields are copied one by one, people included: a new field in the envelope stays private until
  // it is added here.
  return {
    titulo: tituloDo(envelope),
    empresa,
    modo,
    situacao: situacaoAtual(envelope, new Date().toISOString()),
    criadoEm,
    concluidoEm,
    pessoas: pessoas.map(pessoa => ({
      nome: nomeDe(pessoa),
      pelaEmpresa: assinaPelaEmpresa(pessoa),
      resposta: pessoa.resposta ?? null,
      respondeuEm: pessoa.respondeuEm ?? null,
    })),
    lacre: final?.lacre ?? null,
    digital: { assinaturas: pessoas.filter(({ digital, resposta }) => digital && resposta).length },
    naLixeira: estaNaLixeira(envelope),
    eliminadoEm: null,
  }
}

/**
 * Gives null for a malformed code, an unknown one, or one whose envelope is gone without a
 * deletion date. With that date the envelope is not even read.
 */
async function acharDocumento(banco: Banco, texto: string) {
  const codigo = codigoNormalizado(texto)
  const achado = codigo && (await banco.ler<CodigoDoDocumento>(caminhoDoCodigo(codigo)))
  if (!achado) return null
  const { ambiente, envelopeId, eliminadoEm } = achado
  const envelope = eliminadoEm ? null : await banco.ler<Envelope>(caminhoDoEnvelope(ambiente, envelopeId))
  return envelope || eliminadoEm ? { ambiente, envelope, eliminadoEm } : null
}

/** O que a página pública de verificação conta de um documento, e se um arquivo é dele. */
export default funcaoPublica({
  entrada: z.object({
    codigo: z.string().max(60),
    hash: z
      .string()
      .regex(/^[0-9a-f]{64}$/i)
      .optional(),
  }),
  async executar({ codigo, hash }, meios): Promise<ConferirDocumento['responde']> {
    const achado = await acharDocumento(meios.banco, codigo)
    if (!achado) {
      // Only misses count, malformed codes included, so those who open existing documents do not
      // use up the limit.
      errosPorOrigem.contar(redeDe(meios.origem))
      return { documento: null }
    }
    const { ambiente, envelope, eliminadoEm } = achado
    const documento = envelope
      ? oQueSeConta(envelope, (await remetenteDo(meios, ambiente)).empresa)
      : { ...ELIMINADO, eliminadoEm: eliminadoEm ?? null }
    // Without a hash the reply has no arquivo at all. With one, null means that no file matched or
    // that the document was deleted. The input pattern accepts capitals, hence the conversion.
    return { documento, ...(hash && { arquivo: envelope && qualArquivo(envelope, hash.toLowerCase()) }) }
  },
})
