/*
 * Checks the printed checklist through its HTML: photo limits and placeholders, escaping, the
 * states of a correction and the wording of the footer. The shared execution has one failed item
 * with photos and a video, and one item in order.
 */
import { expect, test } from 'vitest'
import { lerAcao } from '../acoes'
import { lerExecucao } from '../checklistMotor'
import { papelDoChecklist, partesDoPapelDoChecklist } from './checklistDocumento'

const EMITIDO = '2026-09-14T15:00:00Z'
/**
 * Three cases in one: 'a' has an image, 'b' is known but null, and 'c', used by the failed item,
 * is absent from the map.
 */
const fotos = { a: 'data:image/jpeg;base64,AA==', b: null, depois: 'data:image/jpeg;base64,BB==' }
const falha = { itemId: 'i1', nome: 'Portão <b>', ok: false, critico: true, fotos: ['a', 'b', 'c'], videos: ['v'] }
const execucao = lerExecucao({ checklistNome: 'Abertura', respostas: [falha, { itemId: 'i2', nome: 'Luz', ok: true }] })

/**
 * The emission time is fixed, so a deadline of 13 September is past on the 14th whenever the tests
 * run.
 */
const atencaoCom = (acao: object) =>
  partesDoPapelDoChecklist({ execucao, fotos, emitidoEm: EMITIDO, tratativas: [lerAcao({ itemId: 'i1', ...acao })] })
    .atencao

test('o ponto de atenção mostra duas fotos, e a galeria todas, com aviso no lugar das que não chegaram', () => {
  // Image and placeholder both carry the ck-foto class, so the limit of two counts 'a' and 'b'.
  // The gallery adds 'c', giving two placeholders.
  const { atencao, galeria, areas } = partesDoPapelDoChecklist({ execucao, fotos })
  expect(atencao).toContain('Pontos de atenção (1)')
  expect(atencao.match(/ck-foto/g)).toHaveLength(2)
  expect(atencao).toContain('1 vídeo — veja no relatório on-line')
  expect(galeria).toContain('Fotos do registro (3)')
  expect(galeria.match(/a foto ainda está chegando do aparelho/g)).toHaveLength(2)
  expect(areas).toContain('Itens conferidos')
  expect(atencao + galeria + areas).not.toContain('<b>Portão <b>')
})

test.each([
  [{ status: 'cancelada' }, null],
  [{ status: 'resolvida', resolucao: { texto: 'Soldado', fotos: ['depois'] } }, '✓ Resolvido: Soldado'],
  [{ prazo: '2026-09-13' }, '◷ Em tratamento pela equipe (prazo era 13/09/2026).'],
])('a correção %o aparece como %s', (acao, texto) => {
  const atencao = atencaoCom(acao)
  if (texto) expect(atencao).toContain(texto)
  else expect(atencao).not.toContain('ck-acao')
  // The photo caption should appear just in the case that supplies a resolution.
  expect(atencao.includes('Depois da correção')).toBe('resolucao' in acao)
})

test('o rodapé só diz o que a execução traz', () => {
  const marca = { empresa: 'Atalaia' }
  const simples = lerExecucao({ respostas: [{ resultado: 'informado', tipo: 'texto', valor: 'ok' }] })
  const papel = papelDoChecklist({ execucao: simples, fotos: {}, marca, emitidoEm: EMITIDO })
  expect(papel).toContain('<b>Registro feito no local</b>. Emitido em 14/09/2026 às 12:00.')
  expect(papel).toContain('Registro informativo')
  expect(papelDoChecklist({ execucao, fotos, marca, emitidoEm: EMITIDO })).toContain(
    '</b> e fotos carimbadas com data e hora. Emitido',
  )
})
