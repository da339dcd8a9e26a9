/*
 * Builds the public explanation of how a document was signed, as plain text ready to be shown.
 * comoFoiAssinado first settles the facts it needs, namely the seal's holder, whether everybody
 * signed and how many used a certificate. It then stacks the layers in reading order: who
 * answered, the digital signatures if there are any, and either the two layers about the seal or
 * the one about the hash. limparNome, also used by the page, turns outside text into one short
 * line.
 */
import { comPontoFinal } from '@/data/texto/basico'
import type { DocumentoConferido } from '../contratos'
import { CONTA_DO_GOVERNO, VALIDADOR_DO_GOVERNO } from '../envelope/governo'
import { EM_ANDAMENTO } from '../envelope/situacao'
import type { RespostaDoSignatario, SituacaoDoEnvelope } from '../tipos'

export interface Explicacao {
  titulo: string
  camadas: { titulo: string; texto: string }[]
  baseLegal: string
}

const PROVA = 'depois de provar quem era — por exemplo, com um código enviado ao e-mail ou ao celular dela'
const TODOS_DA_LISTA = `Cada pessoa da lista acima`
/**
 * Brings its own full stop, so it can only close a sentence.
 */
const NO_PDF = 'no relatório de assinaturas, nas últimas páginas do PDF.'

/** Um nome de fora, numa linha só e num tamanho que se lê. */
export function limparNome(texto: unknown, limite = 80): string {
  // The order matters: invisible and line-breaking characters become spaces, then runs of spaces
  // shrink to one, then the ends are trimmed. Replacing instead of deleting keeps "Ana\nLima" as
  // two words. Null and undefined give an empty string.
  const limpo = String(texto ?? '')
    .normalize('NFC')
    .replace(/[\p{Cc}\p{Cf}\p{Zl}\p{Zp}]/gu, ' ')
    .replace(/\s+/g, ' ')
    .trim()
  // Spreading splits by code point, so the cut cannot leave half of an emoji's surrogate pair.
  const letras = [...limpo]
  if (letras.length <= limite) return limpo
  // One place is reserved for the ellipsis, so 80 keeps at most 79 letters. At least one letter
  // stays, which makes a limit of 1 give two characters.
  return `${letras
    .slice(0, Math.max(1, limite - 1))
    .join('')
    .trimEnd()}…`
}

function quemRespondeu(situacao: SituacaoDoEnvelope, todosAssinaram: boolean) {
  if (situacao === 'concluido')
    return todosAssinaram
      ? {
          titulo: 'As pessoas assinaram',
          texto: `${TODOS_DA_LISTA} assinou eletronicamente, nesta plataforma, ${PROVA}. As provas de cada uma estão ${NO_PDF}`,
        }
      : {
          titulo: 'As pessoas responderam',
          texto: `${TODOS_DA_LISTA} respondeu eletronicamente, nesta plataforma, ${PROVA}. A resposta de cada uma está ao lado do nome — tomar ciência não é o mesmo que concordar. As provas estão ${NO_PDF}`,
        }
  const emAndamento = EM_ANDAMENTO.has(situacao)
  const estado = emAndamento
    ? 'Este documento ainda está em andamento.'
    : 'Este documento não chegou ao fim (veja a situação acima).'
  return {
    titulo: emAndamento ? 'As pessoas respondem' : 'Quem respondeu',
    texto: `${estado} Quem já respondeu (lista acima) o fez eletronicamente, nesta plataforma, ${PROVA}.`,
  }
}

/** Em palavras de quem nunca ouviu falar de certificado. */
export function comoFoiAssinado(
  lacre: DocumentoConferido['lacre'] | undefined,
  situacao: SituacaoDoEnvelope = 'concluido',
  respostas: readonly (RespostaDoSignatario | null)[] = [],
  digital?: { assinaturas?: unknown } | null,
): Explicacao {
  // A missing seal and a holder with nothing left after cleaning both fall back to the generic
  // name.
  const titular = limparNome(lacre?.titular) || 'a plataforma'
  // every is true for an empty list, so the length test keeps a document without answers from
  // saying that everybody signed. One "ciente" or one null also makes it false.
  const todosAssinaram = respostas.length > 0 && respostas.every(resposta => resposta === 'assinou')
  const contadas = Number(digital?.assinaturas)
  // The count may be anything: 2.7 becomes 2, while -1, "abc" and a missing value become 0, which
  // leaves out the layer about certificates.
  const comCertificado = Number.isFinite(contadas) ? Math.max(0, Math.floor(contadas)) : 0

  const camadas = [quemRespondeu(situacao, todosAssinaram)]
  if (comCertificado > 0) {
    const quantas = comCertificado === 1 ? '1 pessoa da lista usou' : `${comCertificado} pessoas da lista usaram`
    camadas.push({
      titulo: `Quem usou certificado digital ou ${CONTA_DO_GOVERNO}`,
      texto: `${quantas} o certificado digital ICP-Brasil ou a conta ${CONTA_DO_GOVERNO}. Essas assinaturas ficam num segundo arquivo, o “documento assinado digitalmente”: em ${VALIDADOR_DO_GOVERNO}, ele mostra cada uma dessas pessoas com o próprio nome${lacre ? ', e por último o lacre da plataforma' : ''}.`,
    })
  }
  // comPontoFinal supplies the full stop after the holder's name, and the next sentence follows
  // directly; another stop there would be doubled.
  if (lacre)
    camadas.push(
      {
        titulo: 'A plataforma lacrou o arquivo',
        texto: `Depois da última ${todosAssinaram ? 'assinatura' : 'resposta'}, o PDF recebeu um lacre com o certificado digital ICP-Brasil de ${comPontoFinal(titular)} O lacre não é uma assinatura em nome de ninguém: ele garante que nenhuma letra do arquivo mudou depois.`,
      },
      {
        titulo: 'O que o validador do governo mostra',
        texto: `${comCertificado > 0 ? 'Na cópia de leitura, em' : 'Em'} ${VALIDADOR_DO_GOVERNO}, o campo “Assinado por” mostra ${titular}, porque o validador lê o certificado do lacre, que é da plataforma — quem respondeu são as pessoas da lista acima. O lacre também guarda, no campo “Motivo”, o código deste documento e, nos documentos mais recentes, a resposta de até três pessoas; a lista completa é a desta página. É o mesmo em plataformas que lacram com o certificado delas.`,
      },
    )
  else
    camadas.push({
      titulo: 'O arquivo tem impressão digital',
      texto:
        'Esta página guarda a impressão digital (SHA-256) do PDF final. Em “Conferir um arquivo”, aqui embaixo, você descobre se o arquivo que tem nas mãos é o mesmo, sem mudar nada.',
    })
  return {
    titulo: 'Como este documento foi assinado',
    camadas,
    baseLegal: 'Base legal: assinatura eletrônica admitida pelas partes (MP 2.200-2/2001, art. 10, § 2º).',
  }
}
