/*
 * Checks how invitation and access forms are read, and how a stored vínculo turns into a status
 * text, a repeated invitation or the next activation step. One fixed instant, AGORA, is handed to
 * the code wherever the present matters, so no case depends on the real clock. The tables change
 * one or two fields over a valid base, which ties each expected message to a single cause.
 */
import { expect, test } from 'vitest'
import { passosDaAtivacao } from '../ativar/passosDaAtivacao'
import { conviteDoVinculo, faltasDoCadastroDoContador, lerValidade, validarMudancaDeAcesso } from './convite'
import { situacaoDoVinculo } from './situacaoDoVinculo'

/**
 * The explicit offset gives the same instant whatever zone the machine runs in.
 */
const em = (momento: string) => Date.parse(`${momento}-03:00`)
/**
 * Late evening on a leap day: in UTC it is already 01:00 on 2028-03-01, so a day worked out in UTC
 * would give the wrong answer below.
 */
const AGORA = em('2028-02-29T22:00:00')
const ONTEM = new Date(AGORA - 86_400_000)
const AMANHA = new Date(AGORA + 86_400_000)

// Twelve months after 29 February land on 28 February 2029. "manter" belongs to access changes
// alone, so lerValidade reads it as illegible.
test.each([
  ['padrao', { validoAteMs: em('2029-02-28T23:59:59') }],
  ['sem-validade', { validoAteMs: null }],
  ['2028-02-29', { validoAteMs: em('2028-02-29T23:59:59') }],
  ['2028-02-28', { erro: 'A validade tem de ser uma data no futuro.' }],
  ['2028-02-30', { erro: 'A data "2028-02-30" não existe.' }],
  ['manter', { erro: expect.stringContaining('Validade ilegível') }],
])('validade %s', (validade, lida) => expect(lerValidade(validade, AGORA)).toMatchObject(lida))

test.each([
  [{ uid: '../outro' }, 'Contador inválido.'],
  [{ perfil: 'responsavel' }, 'O perfil não muda por aqui'],
  [{ empresas: [''] }, 'ao menos uma empresa'],
])('mudança de acesso com %j', (campos, erro) =>
  expect(validarMudancaDeAcesso({ uid: 'u', empresas: ['sul'], validade: 'manter', ...campos }, AGORA)).toMatchObject({
    erro: expect.stringContaining(erro),
  }),
)

// An expiry equal to the present moment already counts as expired, and an absent validoAte is
// illegible, unlike null, which means no end.
test.each([
  [{ situacao: 'PENDENTE', conviteExpiraEm: new Date(AGORA) }, true, 'Convite vencido — convide de novo'],
  [{ situacao: 'PENDENTE', conviteExpiraEm: AMANHA }, true, 'Convite enviado (vale até 01/03/2028)'],
  [{ situacao: 'ATIVO', validoAte: null }, true, 'Ativo'],
  [{ situacao: 'ATIVO', validoAte: null }, false, 'Sem acesso (Central desligada)'],
  [{ situacao: 'ATIVO', validoAte: ONTEM }, true, 'Vencido em 28/02/2028'],
  [{ situacao: 'ATIVO' }, true, 'Sem acesso (validade ilegível)'],
])('situação de %j', (vinculo, acesso, texto) =>
  expect(situacaoDoVinculo(vinculo, { acesso }, AGORA).texto).toBe(texto),
)

test.each([
  [null, 'sem-validade'],
  [ONTEM, 'padrao'],
  [AMANHA, '2028-03-01'],
])('reenviar o convite que valia até %s', (validoAte, validade) => {
  // The address needs trimming and lowering, and the list holds a duplicate and an empty id, so
  // equality below proves both are cleaned.
  const vinculo = { email: ' Ana@X.example', perfil: 'assistente', empresas: ['sul', 'sul', ''], validoAte }
  expect(conviteDoVinculo(vinculo, AGORA)).toEqual({
    email: 'ana@x.example',
    perfil: 'assistente',
    empresas: ['sul'],
    validade,
  })
})

// The first row has ten letters but no digit. The second passes that rule and fails only on the
// empty repetition.
test.each([
  ['abcdefghij', false, ['uma senha com 10 ou mais caracteres, com letras e números']],
  ['abcdefghi1', false, ['repetir a mesma senha (as duas não são iguais)']],
  ['', true, []],
])('cadastro com a senha "%s"', (senha, jaTemConta, faltas) =>
  expect(faltasDoCadastroDoContador({ nome: 'Ana', crc: '1', senha, senha2: '', aceite: true }, jaTemConta)).toEqual(
    faltas,
  ),
)

test.each([
  [{ situacao: 'ATIVO', validoAte: null }, 'linhaDeBase', undefined],
  [{ situacao: 'ATIVO', validoAte: null, perfil: 'assistente' }, 'convidar', 'Convidar contador'],
  [{ situacao: 'ATIVO', validoAte: ONTEM }, 'convidar', 'Convidar contador'],
  [{ situacao: 'PENDENTE', conviteExpiraEm: ONTEM }, 'convidar', 'Reenviar o convite'],
  [{ situacao: 'PENDENTE', conviteExpiraEm: AMANHA }, 'aceite', 'Ver o convite'],
])('o próximo passo da ativação com %j', (vinculo, id, botao) => {
  // The row is spread last, so its own perfil wins over "responsavel".
  const { passos, proximo } = passosDaAtivacao({
    vinculos: [{ perfil: 'responsavel', ...vinculo } as object],
    agoraMs: AGORA,
    acesso: true,
    trava: false,
    linhaDeBaseEm: null,
    linhaDeBaseEsperando: false,
  })
  expect([proximo, passos.find(passo => passo.id === proximo)?.acao?.rotulo]).toEqual([id, botao])
})
