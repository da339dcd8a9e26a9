/*
 * Pins the path from a raw failure to its class and then to the sentence a person reads. Two
 * tables cover `classeDoErro` and `mensagemDeErro`; the tests after them cover the variants for
 * links, invoices and bare reasons. Sentences are compared by their wording, so rewording
 * `frases.ts` means changing them here too.
 */
import { recusa } from '@nuvem/comum/erros'
import { describe, expect, test } from 'vitest'
import { classeDoErro } from './classes'
import { mensagemDeErro, mensagemDeErroDaFatura, mensagemDoLink, motivoDoErro } from './frases'

/**
 * With the message left empty, any sentence that comes out can only be owed to the code.
 */
const comCodigo = (code: unknown, message = '') => Object.assign(new Error(message), { code })

describe('classe do erro', () => {
  // The patterns search anywhere in the text, so a prefix such as `auth/` does no harm. The
  // `DOMException` carries a number in `code`, which `lerFalha` drops, and its message `signal
  // timeout` decides instead.
  test.each([
    ['código com o serviço na frente', comCodigo('auth/network-request-failed'), 'unavailable'],
    ['permissão com sublinhado', comCodigo('banco/permission_denied'), 'permission-denied'],
    ['texto solto em maiúsculas', 'Failed To Fetch', 'unavailable'],
    ['"unavailable" no meio de outra palavra', 'unavailables', ''],
    ['mensagem de tempo esgotado', new Error('The operation was aborted due to timeout'), 'deadline-exceeded'],
    [
      'espera vencida, com o código numérico do navegador',
      new DOMException('signal timeout', 'TimeoutError'),
      'deadline-exceeded',
    ],
    ['mensagem de cota', new Error('Quota exceeded'), 'resource-exhausted'],
    ['o código cala a mensagem', comCodigo('internal', 'insufficient permissions'), ''],
    ['a primeira que serve decide', 'permission denied: not found', 'permission-denied'],
    ['nada', undefined, ''],
  ])('%s', (_, erro, classe) => expect(classeDoErro(erro)).toBe(classe))
})

// Rows follow the order in which `mensagemDeErro` tries its sources: the refused field, the
// server's own refusal, the class, the error's message, the general sentence. Two rows share
// `failed-precondition`, but only the one made by `recusa` keeps its own words. In the field row,
// the empty `mensagem` of `id` is skipped and `dia` answers.
test.each([
  [
    'permissão, com o que se fazia',
    comCodigo('banco/permission-denied'),
    'gravar o perfil',
    'O servidor recusou gravar o perfil: seu usuário não tem permissão para isso. Peça a um Admin — quem libera é o papel, não a tela.',
  ],
  [
    'condição mudada, sem dizer o que se fazia',
    comCodigo('failed-precondition'),
    undefined,
    'Não deu para concluir: alguma condição mudou desde que a tela abriu. Recarregue e confira antes de repetir.',
  ],
  [
    'a recusa que o servidor escreveu, inteira',
    recusa('Esta multa já está paga.'),
    'gravar a multa',
    'Esta multa já está paga.',
  ],
  [
    'sem classe: a mensagem do próprio erro',
    comCodigo('internal', 'O banco recusou o boleto.'),
    'emitir',
    'O banco recusou o boleto.',
  ],
  [
    'o que a função do servidor diz do campo que recusou',
    Object.assign(comCodigo('invalid-argument'), {
      details: [
        { campo: 'id', mensagem: '' },
        { campo: 'dia', mensagem: 'Confira a data do evento.' },
      ],
    }),
    'salvar a noite',
    'Confira a data do evento.',
  ],
  ['mensagem em branco', new Error('  '), 'montar o pedido', 'Não consegui montar o pedido.'],
  ['um código solto não aparece', 'auth/erro-estranho', undefined, 'Não consegui concluir.'],
])('frase: %s', (_, erro, oQueSeFazia, frase) => expect(mensagemDeErro(erro, oQueSeFazia)).toBe(frase))

test('a frase de quem chama é a da falha que não diz nada de si', () => {
  const [muda, fala] = [new Error(), new Error('O cadastro está fechado.')]
  expect([mensagemDoLink(muda, 'Não foi possível salvar.'), mensagemDoLink(fala, 'Não foi possível salvar.')]).toEqual([
    'Não foi possível salvar.',
    'O cadastro está fechado.',
  ])
  // Without the third argument this same error would give "Não consegui criar o grupo."
  expect(mensagemDeErro(muda, 'criar o grupo', 'Não deu certo.')).toBe('Não deu certo.')
})

test('o pedaço do sistema que não veio só chega com a página recarregada', () => {
  // This text also contains "failed to fetch", which alone would class it as `unavailable` and
  // advise trying again. The check for a missing piece has to come before the class.
  const erro = new TypeError('Failed to fetch dynamically imported module: https://x/assets/pdfDoDocumento-a1.js')
  // `motivoDoErro` drops the final full stop, hence the optional one in the pattern.
  for (const frase of [mensagemDeErro(erro, 'exportar'), motivoDoErro(erro)])
    expect(frase).toMatch(/^Esta parte do sistema não chegou inteira .* recarregue a página\.?$/)
})

test('o caminho do documento não chega à pessoa', () => {
  const erro = comCodigo('not-found', 'O documento não existe (/documents/orgs/a/postos/p1)')
  // The space before the parenthesis goes away with the path, so nothing trails after the
  // sentence.
  expect(motivoDoErro(erro)).toBe('O documento não existe')
})

test('na fatura, a recusa manda atualizar a página; o resto fala como em toda parte', () => {
  expect(mensagemDeErroDaFatura(comCodigo('permission-denied'), 'emitir a fatura')).toMatch(
    /^O servidor recusou emitir a fatura\. Esta ação .* atualize a página \(F5\)/,
  )
  // Classes other than `permission-denied` pass straight to `mensagemDeErro`, and this one's
  // sentence ignores what was being done.
  expect(mensagemDeErroDaFatura(comCodigo('unauthenticated'), 'emitir a fatura')).toBe(
    'Sua sessão expirou. Entre de novo e repita a operação.',
  )
})
