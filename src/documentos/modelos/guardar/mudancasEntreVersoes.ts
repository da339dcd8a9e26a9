/*
 * Puts into short phrases what differs between two versions of a template. Simple fields go
 * through a table of phrases and are compared with ===; blocks and questions are arrays, so they
 * are compared by length or by their JSON. An empty string means no change and is filtered out at
 * the end.
 */
import { pluralizar } from '@/data/texto/basico'
import { type ModeloDeDocumento, TIPOS_DE_DOCUMENTO } from '../modelo'

const SITUACAO = { arquivado: 'arquivado', publicado: 'publicado', rascunho: 'voltou a rascunho' } as const

/**
 * A field without a phrase here, such as descricao or referencia, changes without being mentioned.
 */
const FRASES: { [Campo in keyof ModeloDeDocumento]?: (depois: ModeloDeDocumento, antes: ModeloDeDocumento) => string } =
  {
    nome: (depois, antes) => `nome: de "${antes.nome}" para "${depois.nome}"`,
    titulo: () => 'título do papel',
    tipo: ({ tipo }) => `tipo: ${TIPOS_DE_DOCUMENTO[tipo]}`,
    setor: ({ setor }) => `setor: ${setor}`,
    alvo: () => 'sobre quem é',
    empresaId: () => 'empresa',
    vias: ({ vias }) => pluralizar(vias, 'via', 'vias'),
    rodape: () => 'nota do pé',
    situacao: ({ situacao }) => SITUACAO[situacao],
  }

/**
 * Ids are left out, so a block remade with the same content counts as equal; a new order does not.
 */
const semIds = ({ blocos }: ModeloDeDocumento) => JSON.stringify(blocos.map(({ id: _, ...bloco }) => bloco))

function mudancaDosBlocos(antes: ModeloDeDocumento, depois: ModeloDeDocumento): string {
  // From 5 blocks to 3 this is -2, which gives "2 blocos a menos" and skips the comparison of
  // contents.
  const aMais = depois.blocos.length - antes.blocos.length
  if (aMais) return `${pluralizar(Math.abs(aMais), 'bloco', 'blocos')} ${aMais > 0 ? 'a mais' : 'a menos'}`
  return semIds(antes) === semIds(depois) ? '' : 'texto dos blocos'
}

/** O que mudou de uma versão para a seguinte, em poucas palavras. */
export const mudancasEntreVersoes = (antes: ModeloDeDocumento, depois: ModeloDeDocumento): string[] =>
  [
    ...Object.entries(FRASES).map(([campo, frase]) => {
      const qual = campo as keyof ModeloDeDocumento
      return antes[qual] === depois[qual] ? '' : frase(depois, antes)
    }),
    mudancaDosBlocos(antes, depois),
    JSON.stringify(antes.campos) === JSON.stringify(depois.campos) ? '' : 'perguntas',
  ].filter(Boolean)
