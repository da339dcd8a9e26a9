/*
 * Checks the rules behind the signing page without drawing it: what is still missing from an
 * answer, what the request carries, which label the guiding button shows, how a failure is
 * classified, when a saved session can resume and what to say when the final document does not
 * arrive. The builders at the top give complete, valid values, and each case overrides just the
 * part it is about. Expected texts are the sentences people read, so changing the wording in the
 * code means changing it here too.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { expect, test } from 'vitest'
import type { VistaDeQuemAssina, VistaDoLink } from '../contratos'
import { MENSAGEM_DE_LINK_INDISPONIVEL } from '../envelope/constantes'
import type { CampoDeAssinatura } from '../tipos'
import { guiaDoPreenchimento } from './guiaDoPreenchimento'
import { type EntradaDaResposta, montarResposta } from './montarResposta'
import { NADA_PREENCHIDO, type Preenchimento } from './preenchimento'
import { reacaoAoErro } from './reacaoAoErro'
import { retomarSessaoGuardada } from './sessaoGuardada'
import { porqueNaoVeio } from './TelaDeConcluido'

/**
 * 64 hexadecimal characters, the length of a SHA-256. The base entry gives the calculated hash in
 * capitals, so the passing cases also prove that the comparison ignores case.
 */
const HASH = 'ab'.repeat(32)
/**
 * The label has blanks around it on purpose: the button is expected to read 'Preencher “RG”', with
 * them trimmed.
 */
const lugar = (id: string, dados: Partial<CampoDeAssinatura> = {}): CampoDeAssinatura => ({
  id,
  signatarioId: 'ana',
  documentoId: 'd1',
  pagina: 1,
  tipo: 'texto',
  x: 0,
  y: 0,
  w: 0.2,
  h: 0.05,
  rotulo: ' RG ',
  obrigatorio: true,
  ...dados,
})
const NOME = { tipo: 'digitada', nome: 'Ana Lima' } as const
const ASSINADO: Preenchimento = { ...NADA_PREENCHIDO, assinatura: NOME }

/**
 * As it stands this entry lacks nothing, so each missing item a case reports comes from its own
 * overrides. The 12.4 seconds are there to show the rounding to 12 in the request.
 */
const entrada = (dados: Partial<EntradaDaResposta> = {}): EntradaDaResposta => ({
  sessao: 's',
  resposta: 'assinou',
  respostasPossiveis: ['assinou', 'recusou', 'concordo-com-ressalvas', 'nao-concordo'],
  motivo: '',
  motivosDaLista: [],
  motivoDaLista: '',
  documentos: [{ id: 'd1', hashOriginal: HASH }],
  hashesCalculados: { d1: HASH.toUpperCase() },
  documentosAbertos: true,
  diasMarcados: [],
  leu: true,
  aceitou: true,
  preenchimento: ASSINADO,
  campos: [],
  pedeCpf: false,
  cpfDigitado: '',
  paginasVistas: 2,
  segundos: 12.4,
  ...dados,
})

// Each case expects no request at all and exactly these sentences in this order, so a new
// requirement, or a changed order of checks, shows up here. With three empty fields, one of them
// optional, the count is 2. Under 'Outro', a reason of two letters still counts as not written.
test.each<[string, Partial<EntradaDaResposta>, string[]]>([
  ['sem resposta', { resposta: null }, ['Escolha a sua resposta.']],
  [
    'nada feito',
    { documentosAbertos: false, leu: false, aceitou: false, preenchimento: NADA_PREENCHIDO, pedeCpf: true },
    [
      'Espere o documento terminar de abrir.',
      'Marque a caixa de leitura.',
      'Marque a caixa de concordância com a assinatura eletrônica.',
      'Faça a sua assinatura (desenhe ou digite o nome).',
      'Digite o seu CPF completo.',
    ],
  ],
  [
    'dois campos vazios',
    { campos: [lugar('a'), lugar('b'), lugar('c', { obrigatorio: false })] },
    ['Preencha os 2 campos que faltam no documento.'],
  ],
  [
    'outro arquivo',
    { hashesCalculados: { d1: 'cd'.repeat(32) } },
    [expect.stringContaining('não confere com o que foi enviado')],
  ],
  ['discordar calado', { resposta: 'nao-concordo' }, ['Descreva o que está errado.']],
  [
    'recusar sem escolher',
    { resposta: 'recusou', motivosDaLista: ['Errado', 'Outro'] },
    ['Escolha o motivo da recusa.'],
  ],
  [
    'recusar por outro motivo, sem dizer qual',
    { resposta: 'recusou', motivosDaLista: ['Errado', 'Outro'], motivoDaLista: 'Outro', motivo: 'ab' },
    ['Escreva o motivo da recusa.'],
  ],
])('o que falta: %s', (_, dados, faltas) => expect(montarResposta(entrada(dados))).toEqual({ pedido: null, faltas }))

test('a resposta leva só o que lhe cabe', () => {
  // Field a is padded to 260 characters and must come out with 200. Field b holds blanks and is
  // optional, so it must neither block the answer nor appear in the request.
  const textos = { a: ' x '.padEnd(260, 'y'), b: '  ' }
  const campos = [lugar('a'), lugar('b', { obrigatorio: false })]
  // Four marked days become two: the repeated 2026-03-04 is kept once, 'ontem' is dropped because
  // it is not a date, and the rest come out in ascending order.
  const comRessalvas = entrada({
    resposta: 'concordo-com-ressalvas',
    motivo: ' Faltou o dia 3 ',
    diasMarcados: ['2026-03-04', '2026-03-03', '2026-03-04', 'ontem'],
    preenchimento: { ...ASSINADO, textos },
    campos,
  })
  const { pedido } = montarResposta(comRessalvas)
  expect(pedido).toMatchObject({
    diasMarcados: ['2026-03-03', '2026-03-04'],
    motivo: 'Faltou o dia 3',
    hashesVistos: [HASH],
    segundos: 12,
  })
  expect(Object.entries(pedido!.textos).map(([id, texto]) => [id, texto.length])).toEqual([['a', 200]])
  // The same marked days with a plain 'assinou' are left out: they belong to an answer that points
  // out something wrong.
  expect(montarResposta({ ...comRessalvas, resposta: 'assinou' }).pedido?.diasMarcados).toEqual([])
})

test('quem recusa não assina nada, e recusa até um arquivo que não confere', () => {
  // Unread and with a hash that does not match, this entry would be stopped if it were a
  // signature. A refusal goes through all the same, and hashesVistos carries the original hash
  // from the document, not the calculated 'x'.
  const dados = { resposta: 'recusou', motivo: 'Está errado', leu: false, hashesCalculados: { d1: 'x' } } as const
  // The incomplete CPF '1' does not hold the refusal back either; it is sent as null, together
  // with a null signature.
  expect(montarResposta(entrada({ ...dados, pedeCpf: true, cpfDigitado: '1' })).pedido).toMatchObject({
    assinatura: null,
    cpfDigitado: null,
    hashesVistos: [HASH],
  })
})

const LUGARES = [lugar('s', { tipo: 'assinatura' }), lugar('v', { tipo: 'visto' }), lugar('t')]
/**
 * Every place in LUGARES is filled here: the signature for s, the initials for v and the text for
 * t. Setting one of them to null leaves exactly one place behind.
 */
const CHEIO: Preenchimento = { assinatura: NOME, rubrica: 'data:', textos: { t: '1' } }
// Positions count from 0 but the label counts from 1: having seen {0}, the next place is index 1,
// shown as '2 de 3'. A fractional index falls back to the first place, and 9 is brought down to
// the last. Before a signature exists, a 'visto' place asks for the signature first. Once all
// places have been seen, an empty one still keeps 'Continuar' away.
test.each<[string, Partial<Parameters<typeof guiaDoPreenchimento>[0]>, string]>([
  ['ainda a abrir', { todosAbertos: false }, 'Abrindo o documento…'],
  ['sem lugares', { lugares: [] }, 'Continuar'],
  ['um índice partido conta como o primeiro', { atual: 2.5 }, 'Assinar aqui'],
  ['o visto antes da assinatura', { atual: 1 }, 'Assinar aqui'],
  ['o visto depois dela', { atual: 1, preenchimento: ASSINADO }, 'Fazer o visto aqui'],
  ['além do último', { atual: 9 }, 'Preencher “RG”'],
  ['o seguinte', { preenchimento: ASSINADO, vistos: new Set([0]) }, 'Próximo lugar (2 de 3)'],
  [
    'volta ao que ficou para trás',
    { atual: 2, preenchimento: CHEIO, vistos: new Set([0, 2]) },
    'Próximo lugar (2 de 3)',
  ],
  [
    'passou por todos, e um ficou vazio',
    { atual: 2, preenchimento: { ...CHEIO, rubrica: null }, vistos: new Set([0, 1, 2]) },
    'Ir ao que falta preencher',
  ],
  ['tudo pronto', { atual: 2, preenchimento: CHEIO, vistos: new Set([0, 1, 2]) }, 'Continuar'],
])('o botão que guia: %s', (_, dados, texto) =>
  expect(
    guiaDoPreenchimento({ todosAbertos: true, lugares: LUGARES, atual: 0, preenchimento: NADA_PREENCHIDO, ...dados })
      .texto,
  ).toBe(texto),
)

// toMatchObject compares just the properties listed, so the cases that give only tipo leave the
// text free. The 'functions/' prefix must not prevent 'not-found' from being recognised, and being
// offline outranks a readable sentence from the server.
test.each<[string, unknown, boolean, object]>([
  [
    'o link que morreu',
    { code: 'functions/not-found', message: 'x' },
    true,
    { tipo: 'link-morto', texto: MENSAGEM_DE_LINK_INDISPONIVEL },
  ],
  ['a sessão vencida', new ErroDaNuvem('permission-denied', 'x', { motivo: 'SESSAO' }), true, { tipo: 'sessao' }],
  ['o servidor mudo', { code: 'internal', message: 'INTERNAL' }, true, { tipo: 'rede' }],
  ['sem internet', { code: 'aborted', message: 'Uma frase.' }, false, { tipo: 'rede' }],
  ['a rede do navegador', new TypeError('Failed to fetch'), true, { tipo: 'rede' }],
  [
    'a frase do servidor, e a espera',
    new ErroDaNuvem('resource-exhausted', 'Espere.', { esperarSegundos: 2.1 }),
    true,
    { tipo: 'mensagem', texto: 'Espere.', esperarSegundos: 3 },
  ],
  [
    'só um código',
    { code: 'aborted', message: 'resource-exhausted' },
    true,
    { tipo: 'mensagem', texto: expect.stringContaining('tente de novo'), esperarSegundos: null },
  ],
])('como se reage a uma falha: %s', (_, erro, online, reacao) =>
  expect(reacaoAoErro(erro, online)).toMatchObject(reacao),
)

test('a página recarregada continua até a sessão vencer; quem já respondeu revê a última tela', () => {
  const validar = {
    sessao: 's',
    sessaoExpiraEm: '2026-12-01T12:00:00.000Z',
    envelope: { documentos: [] },
    eu: { campos: [] },
    textos: {},
  } as unknown as VistaDeQuemAssina
  const guardada = { v: 1, abrir: {} as VistaDoLink, validar, pronto: null as object | null }
  // Goes through JSON as the tab's storage would, and takes the current time as a parameter so
  // that the cases do not depend on the real clock.
  const retomar = (dados: object, agora = '2026-12-01T11:59:00.000Z') =>
    retomarSessaoGuardada(JSON.stringify({ ...guardada, ...dados }), agora)
  const depois = '2026-12-01T12:00:00.000Z'
  expect(retomar({})).toEqual(guardada)
  // The session is already over at the very instant of sessaoExpiraEm, not just after it.
  expect(retomar({}, depois)).toBeNull()
  // A finished answer outlives the session, because the last screen can be shown again without it.
  expect(retomar({ pronto: { res: {}, em: depois, resposta: 'assinou' } }, depois)).toMatchObject({
    pronto: { em: depois },
  })
  // With neither the result nor the answer, pronto is incomplete and does not rescue an expired
  // session.
  expect(retomar({ pronto: { em: depois } }, depois)).toBeNull()
  expect(retomar({ validar: { ...validar, sessao: '' } })).toBeNull()
  // Broken JSON yields null instead of throwing, so the page can start afresh.
  expect(retomarSessaoGuardada('{', depois)).toBeNull()
})

// The same 403 reads differently by situation: still being prepared while 'selando', an expired
// confirmation once 'concluido'. A 425 means still being prepared even when the envelope is
// already 'concluido'. For 500 there is no special sentence, and the fallback to an empty text
// lets the pattern confirm that.
test.each([
  [403, 'selando', /sendo preparado/],
  [403, 'concluido', /a confirmação venceu/],
  [425, 'concluido', /sendo preparado/],
  [500, 'concluido', /^$/],
] as const)('o documento final não veio (%s, %s)', (status, situacao, frase) =>
  expect(porqueNaoVeio(status, situacao) ?? '').toMatch(frase),
)
