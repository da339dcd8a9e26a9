/*
 * Records one signer's answer to an envelope, whether a signature, another reply of its mode or a
 * refusal. responder first checks and stores the drawings, then runs gravar inside the naMesa
 * transaction. There the person and the turn are checked again, conferir validates what was sent
 * against the stored envelope, and the answer goes to the signer, the proofs and the history
 * together.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { soDigitos } from '@/data/texto/basico'
import type { AssinaturaFeita, PedidoDeResposta } from '../../contratos'
import { ehDigital } from '../../envelope/metodos'
import { ehEvidencia } from '../../envelope/provas'
import { nomeDe, respostasPossiveis, situacaoAtual } from '../../envelope/situacao'
import { caminhoDasProvas, pastaDoEnvelope } from '../../servidor/caminhos'
import { contatoPelaMetade } from '../../servidor/mandarCodigo'
import { type DocumentoNaMesa, naMesa } from '../../servidor/naMesa'
import type { AssinaturaGuardada, ProvasDoSignatario, RespostaGuardada } from '../../servidor/provas'
import type { Envelope, Signatario, SituacaoDoEnvelope } from '../../tipos'
import { faltaEnviar, montarResposta, OUTRO_MOTIVO } from '../montarResposta'
import { LEITURA_DO_LOTE, textosDaAssinatura } from '../textos'
import type { CodigoConfirmado } from './acaoDoLink'
import { type Desenho, lerDesenho } from './imagemAssinada'
import { motivosDeRecusaDo } from './motivosDeRecusa'
import { oQueImpede, quemConfirmouNaMesa } from './podeResponder'

/** Uma pessoa de um documento, que já provou quem é por um código. */
export interface QuemResponde {
  ambiente: string
  envelopeId: string
  signatarioId: string
  /**
   * The contact that was confirmed. gravar compares it with the signer's current one, so a code
   * stops counting once the contact changes.
   */
  codigo: CodigoConfirmado
  rede: RespostaGuardada['rede']
  /**
   * Present when the answer is part of a batch; it then takes the place of the reading data in the
   * proof and the history.
   */
  lote?: RespostaGuardada['lote']
}

/**
 * The session has done its part by now: what it proved arrives as codigo in QuemResponde.
 */
export type RespostaDada = Omit<PedidoDeResposta, 'sessao' | 'geo'>

interface Respondeu {
  ok: true
  situacao: SituacaoDoEnvelope
  codigoVerificacao: string
  respondeuEm: string
}

const NOME_DIGITADO = { minimo: 3, maximo: 80 }

interface Desenhos {
  assinatura: Desenho | null
  rubrica: Desenho | null
}

const lerDesenhos = ({ assinatura, rubrica }: RespostaDada): Desenhos => ({
  assinatura: assinatura?.tipo === 'desenhada' ? lerDesenho(assinatura.png) : null,
  rubrica: rubrica ? lerDesenho(rubrica) : null,
})

/** A digital que já entrou no arquivo vale mais do que se desenhou depois dela. */
function assinaturaDe({ digital, metodos }: Signatario, dada: AssinaturaFeita | null): AssinaturaFeita | null {
  // With a digital signature already present, whatever was drawn or typed is recorded as digital.
  // An absent signature stays null even then.
  if (!dada || digital) return dada && { tipo: 'digital' }
  // The length test matters because every is true for an empty list, which would demand a
  // certificate from signers with no methods set.
  const soDigital = !!metodos?.length && metodos.every(ehDigital)
  recusarSe(
    (dada.tipo === 'digital' || soDigital) &&
      'Assine primeiro com o certificado ou pela conta do governo, no passo de cima.',
  )
  if (dada.tipo !== 'digitada') return dada
  // The limits apply after spaces are collapsed: "  Ana   Lia " becomes "Ana Lia", 7 characters,
  // and passes, while a name made of spaces becomes empty and fails.
  const nome = dada.nome.replace(/\s+/g, ' ').trim()
  recusarSe((nome.length < NOME_DIGITADO.minimo || nome.length > NOME_DIGITADO.maximo) && 'Digite o seu nome completo.')
  return { tipo: 'digitada', nome }
}

/** Tudo se confere de novo aqui: a página pode estar aberta há uma hora, ou não ser a nossa. */
function conferir(
  envelope: Envelope,
  quem: Signatario,
  dada: RespostaDada,
  { motivosDaLista, provas }: { motivosDaLista: string[]; provas: ProvasDoSignatario | null },
) {
  const { documentos = [], campos = [], modo = 'assinatura' } = envelope
  const pedeCpf = quem.fatores.includes('cpf')
  const assinatura = dada.resposta === 'recusou' ? null : assinaturaDe(quem, dada.assinatura)
  // Hashes are matched to documents by position further down, so the lists must have equal length
  // and the same order.
  recusarSe(
    dada.hashesVistos.length !== documentos.length && 'O documento mudou. Feche esta página e abra o link de novo.',
  )
  const { pedido, faltas } = montarResposta({
    sessao: '',
    resposta: dada.resposta,
    respostasPossiveis: respostasPossiveis(modo, quem),
    motivo: dada.motivo ?? '',
    motivosDaLista,
    motivoDaLista: dada.motivoDaLista ?? '',
    documentos,
    hashesCalculados: Object.fromEntries(documentos.map(({ id }, i) => [id, dada.hashesVistos[i]])),
    documentosAbertos: true,
    diasMarcados: dada.diasMarcados,
    leu: dada.leuODocumento,
    aceitou: dada.aceitouOsTermos,
    preenchimento: { assinatura, rubrica: dada.rubrica, textos: dada.textos },
    campos: campos.filter(({ signatarioId }) => signatarioId === quem.id),
    pedeCpf,
    cpfDigitado: dada.cpfDigitado ?? '',
    paginasVistas: dada.paginasVistas,
    segundos: dada.segundos,
  })
  // The first problem becomes the message and the full list goes along in the details.
  if (!pedido) throw recusa(faltas[0]!, { problemas: faltas })
  if (pedido.resposta !== 'recusou') {
    recusarSe(
      pedeCpf &&
        pedido.cpfDigitado !== soDigitos(quem.cpf) &&
        'O CPF digitado não é o do cadastro. Confira os números, ou fale com quem enviou.',
    )
    const enviadas = new Set(provas?.evidencias?.map(({ tipo }) => tipo))
    // Factors such as cpf are not evidence and are filtered out here. With fatores ['cpf',
    // 'selfie'] and nothing sent, falta is 'selfie'; only the first missing item is reported.
    const [falta] = quem.fatores.filter(ehEvidencia).filter(tipo => !enviadas.has(tipo))
    recusarSe(falta && faltaEnviar(falta, quem.anexoPedido))
  }
  return pedido
}

const totalDePaginas = ({ documentos = [] }: Envelope): number =>
  documentos.reduce((total, { paginas }) => total + paginas, 0)

/** "Outro" não diz nada: vale o que se escreveu. */
const motivoCompleto = (lista: string | undefined, escrito: string | null): string | undefined =>
  [lista !== OUTRO_MOTIVO && lista, escrito].filter(Boolean).join(': ') || undefined

/**
 * Replaces the image data with the path of the stored file, which keeps the PNG out of the
 * database. Typed and digital signatures pass through as they are.
 */
function guardada(feita: AssinaturaFeita | null, caminho: string | null): AssinaturaGuardada | null {
  if (feita?.tipo !== 'desenhada') return feita
  return caminho ? { tipo: 'desenhada', caminho } : null
}

const respostaQueFicou = (envelope: Envelope, quem: Signatario, agora: string): Respondeu => ({
  ok: true,
  situacao: situacaoAtual(envelope, agora),
  codigoVerificacao: envelope.codigoVerificacao ?? '',
  respondeuEm: quem.respondeuEm ?? agora,
})

/**
 * A resposta de uma pessoa a um documento, numa transação só. Repetida, porque a confirmação se perdeu no caminho ou o
 * lote recomeçou, responde o que já ficou.
 */
export async function responder(meios: Meios, quem: QuemResponde, dada: RespostaDada): Promise<Respondeu> {
  const { banco, arquivos } = meios
  const { ambiente, envelopeId, signatarioId, codigo, rede, lote } = quem
  const pasta = pastaDoEnvelope(ambiente, envelopeId)
  // A refusal needs no drawing, so none is read or stored and a broken image can't stop someone
  // from refusing.
  const desenhos = dada.resposta === 'recusou' ? { assinatura: null, rubrica: null } : lerDesenhos(dada)
  const caminhoDe = (parte: keyof Desenhos) =>
    desenhos[parte] && `${pasta}/${signatarioId}-${parte}-${desenhos[parte].hash.slice(0, 16)}.png`
  const caminhos = { assinatura: caminhoDe('assinatura'), rubrica: caminhoDe('rubrica') }

  // May run more than once for the same call, so it changes only what belongs to the transaction;
  // the files are written outside it.
  async function gravar(mesa: DocumentoNaMesa): Promise<Respondeu> {
    const { envelope, agora, t } = mesa
    const pessoa = quemConfirmouNaMesa(mesa, signatarioId, codigo)
    // Has to come before oQueImpede, which would turn a repeated request into "already answered".
    // A different second answer doesn't match here and is refused there.
    if (pessoa.resposta && pessoa.resposta === dada.resposta) return respostaQueFicou(envelope, pessoa, agora)
    recusarSe(oQueImpede(envelope, pessoa, agora))
    const caminhoDelas = caminhoDasProvas(ambiente, envelopeId, signatarioId)
    const [provas, motivosDaLista] = await Promise.all([
      t.ler<ProvasDoSignatario>(caminhoDelas),
      motivosDeRecusaDo(t, ambiente),
    ])
    const pedido = conferir(envelope, pessoa, dada, { motivosDaLista, provas })

    const { resposta, diasMarcados, paginasVistas, segundos, hashesVistos, textos } = pedido
    const comoLeu = lote ? { lote } : { paginasVistas, segundos }
    const motivo = motivoCompleto(pedido.motivoDaLista, pedido.motivo)
    // The signer is changed in place, and nothing else in gravar puts the answer on the envelope.
    // It must happen after conferir, so that a refused request changes nothing.
    Object.assign(pessoa, { resposta, respondeuEm: agora, motivo, diasMarcados })
    const assinatura = guardada(pedido.assinatura, caminhos.assinatura)
    // Someone who refuses accepts no texts, so the proof keeps an empty list for them.
    const aceitou = resposta === 'recusou' ? null : textosDaAssinatura(envelope.modo ?? 'assinatura', pessoa)
    const resumo: RespostaGuardada = {
      em: agora,
      assinatura,
      rubrica: caminhos.rubrica,
      textos,
      hashesVistos,
      cpfConferido: !!pedido.cpfDigitado,
      codigo: { canal: codigo.canal, destino: contatoPelaMetade(codigo.contato) },
      textosAceitos: aceitou ? [lote ? LEITURA_DO_LOTE : aceitou.leitura, aceitou.termos] : [],
      rede: rede ?? {},
      ...comoLeu,
    }
    // Merged instead of overwritten, because the same record also holds the evidence sent before
    // the answer.
    t.mesclar(caminhoDelas, { envelopeId, signatarioId, resposta: resumo } satisfies ProvasDoSignatario)
    mesa.anotar({
      tipo: 'respondeu',
      signatarioId,
      autor: { tipo: 'signatario', nome: nomeDe(pessoa) },
      rede,
      dados: {
        resposta,
        motivo,
        ...(diasMarcados.length > 0 && { diasMarcados }),
        assinatura: assinatura?.tipo,
        versaoDosTextos: aceitou?.versao,
        ...(lote ? { lote } : { segundos, leitura: { paginasVistas, totalPaginas: totalDePaginas(envelope) } }),
      },
    })
    return respostaQueFicou(envelope, pessoa, agora)
  }

  // Antes da transação, que pode rodar de novo; o nome vem dos bytes, e por isso repetir não deixa sobras.
  const escritos = Object.entries(caminhos).flatMap(([parte, caminho]) =>
    caminho ? { caminho, bytes: desenhos[parte as keyof Desenhos]!.bytes } : [],
  )
  for (const arquivo of escritos) await arquivos.guardar({ ...arquivo, tipo: 'image/png' })
  return naMesa(banco, ambiente, envelopeId, gravar)
}
