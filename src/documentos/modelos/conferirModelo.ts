/*
 * Checks a document model and returns the list of its problems, each one either blocking the save
 * or just warning. The keys found in the texts are matched first against the automatic fields and
 * then against the model's own questions; afterwards the questions, the block conditions and the
 * total size are checked. It collects everything instead of stopping at the first problem, and
 * does not change the model.
 */
import { campoAutomatico, fontesPorAlvo, perguntaDoCampo, rotuloDoCampo } from './campos/camposAutomaticos'
import { chavesDoModelo, chavesDoTexto, textosDoBloco } from './campos/chaves'
import { ALVOS, limitesDoModelo, type ModeloDeDocumento, TIPOS_DE_BLOCO } from './modelo'

export interface ProblemaDoModelo {
  /** Só com 'atencao' o modelo ainda se grava. */
  gravidade: 'impede' | 'atencao'
  titulo: string
  detalhe: string
  blocoId?: string
}

/**
 * A shared constant, so the same object can be reported outside this check as well.
 */
export const MODELO_GRANDE_DEMAIS: ProblemaDoModelo = {
  gravidade: 'impede',
  titulo: 'Modelo grande demais',
  detalhe: 'Tire ou diminua as imagens.',
}

/**
 * Counts UTF-8 bytes, not characters: "ç" is one character and two bytes, so `length` on the JSON
 * text would fall short.
 */
const emBytes = (valor: unknown): number => new TextEncoder().encode(JSON.stringify(valor)).length

/** O que faria o documento sair errado, na ordem em que se confere. */
export function conferirModeloDeDocumento(modelo: ModeloDeDocumento): ProblemaDoModelo[] {
  const { nome, blocos, campos, alvo } = modelo
  const chaves = chavesDoModelo(modelo)
  const problemas: ProblemaDoModelo[] = []
  const impede = (titulo: string, detalhe: string, blocoId?: string) =>
    problemas.push({ gravidade: 'impede', titulo, detalhe, ...(blocoId && { blocoId }) })
  const atencao = (titulo: string, detalhe: string, blocoId?: string) =>
    problemas.push({ gravidade: 'atencao', titulo, detalhe, ...(blocoId && { blocoId }) })
  // Finds the first block that uses the key, so the problem can point at it. Gives undefined when
  // no block's text has it, and `blocoId` is then left out.
  const blocoCom = (chave: string) =>
    blocos.find(bloco => textosDoBloco(bloco).some(texto => chavesDoTexto(texto).includes(chave)))?.id

  if (!nome.trim()) impede('Modelo sem nome', 'Escreva o nome no alto da tela.')
  if (!blocos.length) impede('Modelo sem conteúdo', 'Acrescente pelo menos um bloco.')
  for (const chave of chaves) {
    const automatico = campoAutomatico(chave)
    const pergunta = perguntaDoCampo(chave, campos)
    // An automatic field from a source this target does not offer just warns, as it would merely
    // come out blank. An unknown key blocks, and so does a suffix other than `.extenso` on a known
    // question.
    if (automatico) {
      if (!fontesPorAlvo[alvo].includes(automatico.fonte))
        atencao(
          `"${rotuloDoCampo(chave, campos)}" não se preenche sozinho aqui`,
          `O documento é sobre ${ALVOS[alvo].rotulo.toLowerCase()}. Troque em "Sobre quem é" ou tire o campo.`,
          blocoCom(chave),
        )
    } else if (!pergunta)
      impede(
        `Campo "${chave}" não existe`,
        'Crie o campo em "Perguntar ao emitir" ou corrija o nome no texto.',
        blocoCom(chave),
      )
    else if (chave !== pergunta.chave && !chave.endsWith('.extenso'))
      impede(
        `Campo "${chave}" não existe`,
        `De "${pergunta.chave}" só existem {{${pergunta.chave}}} e {{${pergunta.chave}.extenso}}.`,
        blocoCom(chave),
      )
  }
  const condicoes = blocos.flatMap(({ se }) => se ?? [])
  // Both `{{valor}}` and `{{valor.extenso}}` lead to the question `valor`, and a question used
  // only as a block's condition counts as used. The set holds question objects, so the lookup
  // below needs `perguntaDoCampo` to return the very entries of `campos`.
  const usadas = new Set([...chaves, ...condicoes].map(chave => perguntaDoCampo(chave, campos)))
  for (const pergunta of campos) {
    const { rotulo, chave, formato, opcoes = [] } = pergunta
    // A missing list counts as empty, and a single option is refused too, since it leaves nothing
    // to choose.
    if (formato === 'escolha' && opcoes.length < 2) impede(`"${rotulo}" sem opções`, 'Escreva ao menos duas opções.')
    if (!usadas.has(pergunta))
      atencao(`"${rotulo}" é perguntado e não aparece no texto`, `Use {{${chave}}} em algum bloco ou tire a pergunta.`)
  }
  for (const { id, tipo, se } of blocos)
    if (se && !campoAutomatico(se) && !perguntaDoCampo(se, campos))
      impede(
        'Condição de um campo que não existe',
        `O bloco ${TIPOS_DE_BLOCO[tipo].rotulo.toLowerCase()} só sai quando "${se}" tem valor.`,
        id,
      )
  if (emBytes(modelo) > limitesDoModelo.modelo) problemas.push(MODELO_GRANDE_DEMAIS)
  return problemas
}
