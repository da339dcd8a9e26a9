/*
 * Exercises the audit rules and the quick check as plain functions, with a fixed clock and a small
 * set of assets. The assets differ in holder, state and base post so that each reason for absence,
 * and each kind of reading, turns up. Most cases open a session for Portaria, feed it readings and
 * compare the derived sentences and lists.
 */
import { expect, test } from 'vitest'
import type { Ativo } from '../tipos'
import {
  anotarLeitura,
  classificarLeitura,
  descreverInesperado,
  faltasPorTipo,
  inesperadosDaAuditoria,
  motivoParaNaoFecharAuditoria,
  novaAuditoria,
  resultadoDaAuditoria,
  textoDoResultadoDaAuditoria,
} from './auditoria'
import { conferirEtiquetaNoPosto, selecaoDaConferencia } from './conferenciaNoPosto'

const AGORA = '2026-03-10T18:00:00Z'
/**
 * Counts back from AGORA in days of 86,400,000 ms, so ha(1) is 18:00 UTC on 9 March 2026 whatever
 * the real date.
 */
const ha = (dias: number) => new Date(Date.parse(AGORA) - dias * 86_400_000).toISOString()
/**
 * By default an asset is in use, held by post p1 and based there, so each case states only what
 * makes it different.
 */
const bem = (id: string, campos: Partial<Ativo> = {}): Ativo => ({
  id,
  patrimonio: `PAT-${id}`,
  categoria: 'Rádio HT',
  estado: 'em-uso',
  vistoEm: ha(1),
  posseTipo: 'posto',
  posseId: 'p1',
  posseNome: 'Portaria',
  postoBaseId: 'p1',
  ...campos,
})
/**
 * Seven of these nine belong to Portaria. 'outro' is based at p2, and 'guardado' has no base and
 * is held by the almoxarifado.
 */
const ACERVO = [
  bem('aqui'),
  bem('sumido', { categoria: '' }),
  bem('comAna', { posseTipo: 'pessoa', posseId: 'ana', posseNome: 'Ana' }),
  bem('oficina', { estado: 'manutencao', posseTipo: 'terceiro', posseId: null, posseNome: '' }),
  bem('extraviado', { estado: 'extraviado' }),
  bem('baixado', { estado: 'baixado', posseTipo: null, posseId: null }),
  bem('semBase', { postoBaseId: null, categoria: 'Celular' }),
  bem('outro', { posseId: 'p2', posseNome: 'Garagem', postoBaseId: 'p2' }),
  bem('guardado', { posseTipo: 'almoxarifado', posseId: null, posseNome: 'Almoxarifado', postoBaseId: null }),
]
const PORTARIA = { id: 'p1', nome: 'Portaria', clienteId: 'c1' }
const abrir = (acervo = ACERVO, lugar = PORTARIA) => novaAuditoria(acervo, lugar, { uid: 'u', nome: 'Rui' }, AGORA)

/**
 * Each id is classified against the session so far and then noted, as in a real round of readings;
 * null stands for a label that matched no asset.
 */
const lerTodos = (ids: (string | null)[]) =>
  ids.reduce((aberta, id) => anotarLeitura(aberta, classificarLeitura(id, ACERVO, aberta, AGORA)), abrir())

test('o que se espera num posto é o que é dele, e o que está fora tem explicação', () => {
  // Items without an explanation are shown as 'aqui'. 'semBase' gets there through its holder,
  // since it has no base post.
  const explicados = abrir().esperados.map(({ ativoId, explicacao = 'aqui' }) => `${ativoId}: ${explicacao}`)
  expect(explicados).toEqual([
    'aqui: aqui',
    'sumido: aqui',
    'comAna: com Ana',
    'oficina: na assistência',
    'extraviado: já registrado como extraviado',
    'baixado: baixado',
    'semBase: aqui',
  ])
  // 'velho' is held by the almoxarifado but written off, so only 'guardado' is expected. At a
  // post, a written-off item stays on the list with an explanation.
  const doAlmoxarifado = abrir([...ACERVO, bem('velho', { estado: 'baixado', posseTipo: 'almoxarifado' })], {
    ...PORTARIA,
    id: 'almoxarifado',
  })
  expect(doAlmoxarifado.esperados.map(({ ativoId }) => ativoId)).toEqual(['guardado'])
})

test('cada leitura diz se o bem é dali, e o resultado conta o que falta e o que apareceu', () => {
  // Six readings leave five entries because the second 'aqui' is dropped. 'comAna' counts as
  // confere, as it belongs to the post even while Ana has it, whereas 'baixado' is reported as
  // written off although it is also on the expected list.
  const lida = lerTodos(['aqui', 'aqui', 'comAna', 'outro', 'baixado', null])
  expect(lida.leituras.map(({ situacao, onde }) => [situacao, onde].filter(Boolean).join(' '))).toEqual([
    'confere',
    'confere',
    'outro-lugar Garagem',
    'baixado',
    'desconhecido',
  ])
  const resultado = resultadoDaAuditoria(lida)
  // Three items should be present: aqui, sumido and semBase. Only 'aqui' was read, so 1/3 rounds
  // to 33; 'comAna' stays among the four explained ones despite having been read.
  expect(resultado).toMatchObject({ esperadosNoPosto: 3, percentual: 33 })
  expect(resultado.comExplicacao).toHaveLength(4)
  expect(textoDoResultadoDaAuditoria(resultado, true)).toBe(
    '1 de 3 conferidos · faltam 2 · 1 apareceu aqui vindo de outro lugar · 4 com ausência explicada.',
  )
  expect(textoDoResultadoDaAuditoria(resultado, false)).toContain('2 não foram encontrados')
  // Both types have one missing item, so the order is decided by name; the empty category of
  // 'sumido' becomes "Sem tipo".
  expect(faltasPorTipo(resultado)).toEqual([
    { tipo: 'Celular', quantos: 1 },
    { tipo: 'Sem tipo', quantos: 1 },
  ])
  expect(inesperadosDaAuditoria(resultado).map(descreverInesperado)).toEqual([
    { titulo: 'PAT-outro', detalhe: 'registrado em Garagem' },
    { titulo: 'PAT-baixado', detalhe: 'consta como baixado e continua circulando' },
    { titulo: 'Etiqueta sem cadastro', detalhe: 'não é de nenhum bem desta empresa' },
  ])
})

test('a mesma etiqueta desconhecida anota-se uma vez', () => {
  const comCodigo = (codigo: string) => ({ ...classificarLeitura(null, ACERVO, abrir(), AGORA), codigo })
  const uma = anotarLeitura(abrir(), comCodigo('XYZ'))
  // toBe checks identity: a repeated label must return the very same session object, not an equal
  // copy.
  expect(anotarLeitura(uma, comCodigo('XYZ'))).toBe(uma)
  expect(anotarLeitura(uma, comCodigo('ABC')).leituras).toHaveLength(2)
})

// Covers a post with no assets, one where each asset is explained as absent, and the singular
// "falta 1".
test.each<[Ativo[], string]>([
  [[], 'Este posto não tem equipamento da empresa cadastrado.'],
  [
    ACERVO.filter(({ id }) => id === 'comAna' || id === 'oficina'),
    'Nenhum item era esperado no posto agora — os 2 do contrato estão com a equipe ou fora para conserto.',
  ],
  [[bem('um')], '0 de 1 conferidos · falta 1.'],
])('o resultado de quem pouco tem (%#)', (acervo, frase) => {
  expect(textoDoResultadoDaAuditoria(resultadoDaAuditoria(abrir(acervo)), true)).toBe(frase)
})

test('só uma pessoa fecha, e uma vez', () => {
  const quem = { uid: 'u', nome: 'Rui' }
  expect(motivoParaNaoFecharAuditoria({ fechadaEm: null }, quem)).toBeNull()
  expect(motivoParaNaoFecharAuditoria({ fechadaEm: AGORA }, quem)).toBe('Esta auditoria já foi fechada.')
  // A uid without a name is not enough to sign the result.
  expect(motivoParaNaoFecharAuditoria({ fechadaEm: null }, { uid: 'u', nome: '' })).toContain('estar identificado')
})

test('a conferência rápida pede os três que há mais tempo ninguém vê', () => {
  const doPosto = [
    bem('recente'),
    bem('velho', { vistoEm: ha(95) }),
    bem('nunca', { vistoEm: null }),
    bem('vinte', { vistoEm: ha(20) }),
    bem('meio', { vistoEm: ha(40) }),
    bem('comAna', { posseTipo: 'pessoa', posseId: 'ana', posseNome: 'Ana', vistoEm: null }),
  ]
  const selecao = selecaoDaConferencia(doPosto, 'p1', Date.parse(AGORA))
  // Never seen comes first, then 95 and 40 days. 'vinte' misses the limit of three, and 'comAna'
  // is left out although nobody has ever seen it, because Ana holds it.
  expect(selecao.itens.map(({ id }) => id)).toEqual(['nunca', 'velho', 'meio'])
  // The five counted exclude 'comAna'.
  expect(selecao).toMatchObject({ atrasados: 2, chamada: 'Confira 3 de 5 equipamento(s) deste posto' })
  const chamada = (bens: Ativo[]) => selecaoDaConferencia(bens, 'p1', Date.parse(AGORA)).chamada
  expect(chamada([bem('recente')])).toBe('Tudo conferido por aqui — nada a confirmar agora.')
  expect(chamada([])).toBe('Nenhum equipamento da empresa cadastrado neste posto.')
  // The quick check goes by who holds the item now, so 'comAna' is elsewhere here, while a full
  // audit accepts it as confere.
  expect(conferirEtiquetaNoPosto('comAna', doPosto, 'p1')).toMatchObject({ situacao: 'outro-lugar', onde: 'Ana' })
  expect(conferirEtiquetaNoPosto('velho', doPosto, 'p1').situacao).toBe('confere')
})
