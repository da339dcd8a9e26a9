/*
 * Pins down the rules of the checklist engine: how loose stored data is read, how answers become
 * results, pending tasks and scores, and how typed numbers and pasted lists are parsed. Most cases
 * pass raw objects through the readers first, so defaults and limits are tested together with the
 * rule itself. The last test also covers the round trip of the QR text and the choice of video
 * extension.
 */
import { expect, test } from 'vitest'
import {
  calcularNota,
  type ExecucaoLida,
  extensaoDoVideo,
  faixaDaNota,
  itensDoTexto,
  lerExecucao,
  lerItem,
  lerModelo,
  notaDoPreenchimento,
  numeroDoCampo,
  pendenciasDoPreenchimento,
  presencaNoLocal,
  type RespostaDoItem,
  respostasDoChecklist,
  resultadoDoItem,
} from './checklistMotor'
import { lerQrDoLocal, textoDoQrDoLocal } from './qrDoLocal'

// Position 2 supplies both the id "it-2" and the one-based name "Item 3". The unknown type falls
// back to "conforme", and for that reason its photo rule is optional.
test('um item guardado de qualquer jeito se lê com os padrões e os limites', () => {
  expect(lerItem({ tipo: 'assinatura' }, 2)).toMatchObject({
    id: 'it-2',
    nome: 'Item 3',
    tipo: 'conforme',
    foto: 'opcional',
  })
  // A photo item overrides what was stored: it is mandatory, its photo is always required and "na"
  // is not accepted.
  expect(lerItem({ tipo: 'foto', obrigatorio: false, foto: 'opcional' })).toMatchObject({
    obrigatorio: true,
    permiteNA: false,
    foto: 'sempre',
  })
  // Weights are rounded, then held between 1 and 5: 7.6 rounds to 8 and drops to 5, and 2.5 rounds
  // up to 3.
  expect([0, 7.6, 2.5, 'x', undefined].map(peso => lerItem({ peso }).peso)).toEqual([1, 5, 3, 1, 1])
  expect(lerItem({ tipo: 'escolha' }).opcoes).toEqual([
    { texto: 'Em ordem', boa: true },
    { texto: 'Com problema', boa: false },
  ])
  // The filter runs before the cut to twelve, so o0 to o11 survive.
  const opcoes = ['', ...Array.from({ length: 15 }, (_, i) => `o${i}`)].map(texto => ({ texto }))
  expect(lerItem({ tipo: 'escolha', opcoes }).opcoes.map(o => o.texto)).toEqual(opcoes.slice(1, 13).map(o => o.texto))
  for (const estragado of [null, 'x', 3, [], { itens: 'x' }, { itens: [null, 3] }])
    expect(() => lerModelo(estragado)).not.toThrow()
  // The suffix is the position in the list, not a count of repeats.
  expect(lerModelo({ itens: [{ id: 'a' }, { id: 'a' }, { id: 'a' }] }).itens.map(({ id }) => id)).toEqual([
    'a',
    'a-1',
    'a-2',
  ])
})

test.each<[string, object, RespostaDoItem, string | null]>([
  ['sem faixa', { tipo: 'numero' }, { valor: 37 }, 'informado'],
  ['acima da faixa', { tipo: 'numero', min: 10, max: 30 }, { valor: 37 }, 'nao-conforme'],
  ['na beira da faixa', { tipo: 'numero', min: 10, max: 30 }, { valor: 30 }, 'conforme'],
  ['"não se aplica" num texto', { tipo: 'texto' }, { marca: 'na' }, null],
  ['"não se aplica" vale mais que o valor', { tipo: 'simnao' }, { marca: 'na', valor: 'sim' }, 'na'],
  ['"não se aplica" proibido', { tipo: 'simnao', permiteNA: false }, { marca: 'na' }, null],
  ['a resposta boa é não', { tipo: 'simnao', respostaBoa: 'nao' }, { valor: 'nao' }, 'conforme'],
  ['uma opção que já não existe', { tipo: 'escolha' }, { valor: 'Sumiu' }, null],
  ['texto em branco', { tipo: 'texto' }, { valor: '  ' }, null],
])('resultado: %s', (_, item, resposta, esperado) => {
  expect(resultadoDoItem(lerItem(item), resposta)).toBe(esperado)
})

test('o que falta para enviar vem na ordem do modelo, e a assinatura por último', () => {
  const modelo = lerModelo({
    exigirAssinatura: true,
    itens: [
      { id: 'a', nome: 'Portão', critico: true, foto: 'sempre' },
      { id: 'b', nome: 'Extintor', tipo: 'conforme', critico: true },
      { id: 'c', nome: 'Lixo', obrigatorio: false },
      { id: 'd', nome: 'Luz', foto: 'sempre' },
    ],
  })
  // "a" has no answer, "b" fails with a blank note and no photo, "c" is optional, and "d" does not
  // apply, which waives its photo.
  const respostas = { b: { marca: 'nao-conforme', obs: ' ' }, d: { marca: 'na' } } as const
  expect(pendenciasDoPreenchimento(modelo, respostas, { assinado: false }).map(({ texto }) => texto)).toEqual([
    'Responda: Portão',
    'Tire a foto de: Extintor',
    'Item crítico: escreva o que foi feito em "Extintor"',
    'Falta a sua assinatura no fim.',
  ])
  // Unanswered items are left out of what gets stored, even the mandatory "a".
  expect(respostasDoChecklist(modelo, respostas).map(({ itemId, ok, fotoUrl }) => [itemId, ok, fotoUrl])).toEqual([
    ['b', false, null],
    ['d', true, null],
  ])
})

test('a nota pesa os itens, e um crítico que falha reprova', () => {
  const item = (resultado: 'conforme' | 'nao-conforme' | 'informado', peso: number, critico = false) => ({
    resultado,
    peso,
    critico,
    nome: `${resultado}${peso}`,
    secao: null,
  })
  // 3 of 4 points make 75%. The informative item adds to respondidos, but its weight of 5 stays
  // out of the total.
  const nota = calcularNota([item('conforme', 3), item('nao-conforme', 1), item('informado', 5)], ['Vazia'])
  expect(nota).toMatchObject({ pct: 75, respondidos: 3, reprovado: false })
  expect(nota.porSecao.map(({ secao }) => secao)).toEqual(['Geral'])
  // 5 of 6 points would be a fair score, yet the critical failure alone fails the checklist.
  expect(calcularNota([item('conforme', 5), item('nao-conforme', 1, true)])).toMatchObject({
    criticosFalhos: ['nao-conforme1'],
    reprovado: true,
  })
  // Photos only inform, so there are no points to divide and no percentage to show.
  const soFotos = lerModelo({ itens: [{ id: 'a', tipo: 'foto' }] })
  expect(faixaDaNota(notaDoPreenchimento(soFotos, { a: { fotos: ['x'] } })).nome).toBe('Registro informativo')
})

// With a goal of 98, "Excelente" starts at 98 instead of 95 and the attention band starts at 78,
// which makes 77 critical.
test.each([
  [75, 80, false, 'Abaixo da meta'],
  [75, null, false, 'Pede atenção'],
  [69, 90, false, 'Crítico'],
  [90, null, false, 'Bom'],
  [95, 90, false, 'Excelente'],
  [98, 98, false, 'Excelente'],
  [97, 98, false, 'Abaixo da meta'],
  [77, 98, false, 'Crítico'],
  [99, 90, true, 'Reprovado por item crítico'],
])('%i%% com a meta %s (reprovado: %s) é "%s"', (pct, meta, reprovado, nome) => {
  expect(faixaDaNota({ pct, reprovado }, meta).nome).toBe(nome)
})

test('a lista colada vira itens, com as áreas e os críticos', () => {
  // 90 characters ending in a colon: too long for an area heading, so it has to become an item.
  const longa = `${'x'.repeat(89)}:`
  // Covers both line endings, a lone "!" that yields nothing, and "1.5 m", whose digit after the
  // dot keeps it from being taken as a list number. Ids count only the items kept.
  const itens = itensDoTexto(`Portaria:\r\n- Luzes\n\n!1) Extintor vencido\n${longa}\n!\n2. Rádio\n1.5 m livres`)
  expect(itens.map(({ id, nome, secao, critico }) => [id, nome, secao, critico])).toEqual([
    ['it-1', 'Luzes', 'Portaria', false],
    ['it-2', 'Extintor vencido', 'Portaria', true],
    ['it-3', longa, 'Portaria', false],
    ['it-4', 'Rádio', 'Portaria', false],
    ['it-5', '1.5 m livres', 'Portaria', false],
  ])
})

// A dot before exactly three digits separates thousands, unless the number starts with zero:
// "1.200" is 1200 but "0.125" stays a fraction. Malformed groups are refused, not guessed.
test.each([
  ['-18,5', -18.5],
  ['37.2', 37.2],
  ['1.200', 1200],
  ['1.200,5', 1200.5],
  ['0.125', 0.125],
  ['1.20,5', null],
  ['10 a 20', null],
])('o número digitado "%s" vale %s', (digitado, valor) => {
  expect(numeroDoCampo(digitado)).toBe(valor)
})

// Older records carry only ok and a single fotoUrl; the result is derived from the first, and the
// second goes ahead of the list.
test('a execução antiga e a estragada se leem como as de hoje', () => {
  const antiga = lerExecucao({ respostas: [{ ok: false, fotoUrl: 'f', fotos: ['g', ''] }, { ok: true }] }, 'id')
  expect(antiga).toMatchObject({ id: 'id', checklistNome: 'Checklist', geo: null, presenca: null })
  expect(antiga.itens.map(({ resultado, fotos }) => [resultado, fotos])).toEqual([
    ['nao-conforme', ['f', 'g']],
    ['conforme', []],
  ])
  const vazia: ExecucaoLida['itens'] = []
  for (const estragada of [null, [], 'x', { respostas: 3 }]) expect(lerExecucao(estragada).itens).toEqual(vazia)
})

// A verdict outranks a reading, and a reading outranks a written reason.
test.each([
  [{ qrConferencia: 'nao-confere', qrLido: { texto: 't', em: 'e' } }, 'nao-confere'],
  [{ qrLido: { texto: 't', em: 'e' }, qrMotivo: 'm' }, 'aguardando'],
  [{ qrLido: null, qrMotivo: 'm' }, 'sem-leitura'],
  [{}, undefined],
])('presença no local de %o', (execucao, situacao) => {
  expect(presencaNoLocal(execucao)?.situacao).toBe(situacao)
})

test('só o QR da placa de um checklist se lê como tal', () => {
  const placa = { orgId: 'alfa', modeloId: 'm1', prova: 'abc' }
  expect(lerQrDoLocal(textoDoQrDoLocal(placa))).toEqual(placa)
  // The third text has the right prefix but lacks the last part, so it must be refused too.
  for (const outro of ['', 'https://x.example/app/vistoria-frota?carro=1', 'checklist-local:alfa:m1', null])
    expect(lerQrDoLocal(outro)).toBeNull()
  expect([extensaoDoVideo('video/mp4;codecs=avc1'), extensaoDoVideo('')]).toEqual(['mp4', 'webm'])
})
