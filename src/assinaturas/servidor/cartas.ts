/*
 * Writes the subject and text of the e-mails about a document: the link or its reminder, the final
 * copy, a refusal, and the notice of documents stuck waiting for a company signer. Nothing is sent
 * from here; each function returns plain text for its caller to send. Letters to signers share a
 * Remetente, read once per environment, with the company name and the closing line. Optional
 * paragraphs are passed as empty values and dropped when the text is joined.
 */
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { diaBr } from '@/data/calendario/textos'
import { primeiroNome } from '@/data/texto/basico'
import { comPadroes } from '@/shell/identidade/identidade'
import { ROTULOS_DA_RESPOSTA, tituloDo } from '../envelope/situacao'
import type { Envelope, ModoDoEnvelope, Signatario } from '../tipos'
import { lerConfig } from './config'

/** O que toda carta de um ambiente diz de quem a manda. */
export interface Remetente {
  empresa: string
  despedida: string
}

export async function remetenteDo({ banco }: Meios, ambiente: string): Promise<Remetente> {
  const [layout, assinaturas] = await Promise.all([
    banco.ler(`orgs/${ambiente}/config/layout`),
    lerConfig(banco, ambiente),
  ])
  const empresa = comPadroes(layout).nomeExibicao
  // A closing made only of spaces counts as empty, and the company name signs instead.
  return { empresa, despedida: assinaturas.assinaturaDoEmail.trim() || empresa }
}

const PARA_QUE: Readonly<Record<ModoDoEnvelope, string>> = {
  assinatura: 'assinar',
  ciencia: 'dar ciência',
  espelho: 'conferir',
}

/**
 * Drops false, null, undefined and empty text before joining, so an omitted paragraph leaves no
 * extra blank lines behind.
 */
const juntar = (...partes: (string | false | null | undefined)[]) => partes.filter(Boolean).join('\n\n')

interface CartaDoLink {
  envelope: Envelope
  pessoa: Signatario
  link: string
  remetente: Remetente
  lembrete?: boolean
}

/**
 * The first letter says who sent the document and carries their message; a reminder drops both and
 * says that the document is still waiting.
 */
export function cartaDoLink({ envelope, pessoa, link, remetente, lembrete }: CartaDoLink) {
  const { empresa, despedida } = remetente
  const titulo = tituloDo(envelope)
  // An envelope stored without a mode is treated as one to sign.
  const paraQue = PARA_QUE[envelope.modo ?? 'assinatura']
  return {
    assunto: `${lembrete ? 'Lembrete: ' : ''}${empresa} — ${titulo}`,
    texto: juntar(
      `Olá, ${primeiroNome(pessoa.nome)}!`,
      lembrete
        ? `O documento "${titulo}" ainda espera por você, para ${paraQue}.`
        : `${envelope.criadoPorNome} (${empresa}) enviou um documento para você ${paraQue}: "${titulo}".`,
      !lembrete && envelope.mensagem,
      `Abra o documento por aqui:\n${link}`,
      `O prazo vai até ${diaBr(envelope.prazoEm)}. Ao abrir, chega um código para confirmar que é você. O link é só seu: não o passe a ninguém.`,
      despedida,
    ),
  }
}

interface CartaDaCopia {
  envelope: Envelope
  remetente: Remetente
  verificacao: string | null
  /** Grande demais, o arquivo não vai na carta. */
  emAnexo: boolean
  /** Por onde esta pessoa o baixa, quando não vai. */
  link: string | null
}

/**
 * The link is offered whenever there is one. With neither attachment nor link, the person is told
 * to ask the sender, by name if it is known, so the letter still says how to get the copy.
 */
export const cartaDaCopia = ({ envelope, remetente, verificacao, emAnexo, link }: CartaDaCopia) => ({
  assunto: `${remetente.empresa} — documento concluído: ${tituloDo(envelope)}`,
  texto: juntar(
    'Olá,',
    `Todos responderam ao documento "${tituloDo(envelope)}" (${remetente.empresa}). ${emAnexo ? 'A cópia final está em anexo.' : 'A cópia final é grande demais para ir por e-mail.'}`,
    link && `Baixe-a por aqui, confirmando um código:\n${link}`,
    !emAnexo && !link && `Peça-a a ${envelope.criadoPorNome || 'quem enviou o documento'}.`,
    verificacao ? `Para conferir se um arquivo é este mesmo:\n${verificacao}` : undefined,
    remetente.despedida,
  ),
})

export function cartaDaRecusa(envelope: Envelope, pessoa: Signatario, linkDoDocumento: string | null) {
  // Expects the envelope with the refusal already applied: only the situation recusado makes the
  // letter say that the document was closed. Otherwise it says that the others go on answering.
  const acabou = envelope.situacao === 'recusado'
  return {
    assunto: `Documento recusado: ${tituloDo(envelope)}`,
    texto: juntar(
      `${pessoa.nome} recusou o documento "${tituloDo(envelope)}"${acabou ? ', e ele foi encerrado.' : '. As outras pessoas continuam respondendo.'}`,
      pessoa.motivo && `${ROTULOS_DA_RESPOSTA.recusou}: ${pessoa.motivo}`,
      linkDoDocumento ? `O histórico está aqui:\n${linkDoDocumento}` : undefined,
    ),
  }
}

interface DocumentoParado {
  titulo: string
  /** Quem falta assinar pela empresa. */
  espera: string
  link: string | null
}

/**
 * Limits the documents listed one by one; the subject still gives the full number.
 */
const PARADOS_NA_CARTA = 20

/** Uma só para todos: quem assina pela empresa pode ter centenas por assinar. */
export function cartaDosParados(parados: readonly DocumentoParado[]) {
  // The list must have at least one document: the cast only satisfies the types, and an empty list
  // would throw here.
  const [{ titulo }] = parados as [DocumentoParado]
  // With 23 documents, 20 are listed and the letter adds "…e mais 3."; with 20 or fewer that line
  // is dropped.
  const resto = parados.length - PARADOS_NA_CARTA
  return {
    assunto: parados.length > 1 ? `${parados.length} documentos parados` : `Documento parado: ${titulo}`,
    texto: juntar(
      'Falta assinar pela empresa quem já não entra no sistema, e assim o documento não se conclui:',
      ...parados
        .slice(0, PARADOS_NA_CARTA)
        .map(parado => `"${parado.titulo}" espera por ${parado.espera}.${parado.link ? `\n${parado.link}` : ''}`),
      resto > 0 && `…e mais ${resto}.`,
      'Cancele o documento e envie outro, com quem assina agora pela empresa. Se a pessoa voltar a ter acesso, ela ainda o pode assinar.',
    ),
  }
}
