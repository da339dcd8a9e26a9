/*
 * Exercises the invitation text, the template rules, the report of unknown variables, the WhatsApp
 * link and the provisional password. Most template cases go through `convite`, which fills in a
 * complete recipient and lets each test override only what it studies. The default text is
 * compared whole once and by fragments elsewhere.
 */
import { describe, expect, test } from 'vitest'
import { linkDoWhatsApp } from '@/data/texto/linkDoWhatsApp'
import { type DadosDoConvite, montarConvite, preencherModelo, variaveisDesconhecidas } from './montar'
import { gerarSenhaProvisoria } from './senha'

/**
 * The base recipient has no e-mail, password or APK link and is not a field user, so those lines
 * vanish unless a test adds them. An undefined `modelo` selects the default template.
 */
const convite = (dados: Partial<DadosDoConvite> = {}, modelo?: string) =>
  montarConvite(
    {
      nome: 'Joana Reis',
      codigoEmpresa: 'atalaia',
      usuario: 'joana.reis',
      origem: 'https://sistema.example',
      ehCampo: false,
      ...dados,
    },
    modelo,
  )

describe('convite padrão', () => {
  test('de campo, com senha, sai completo', () =>
    expect(
      convite({ email: 'joana@example.com', senha: 'Serra@1234', ehCampo: true, linkApk: 'https://x/app.apk' }),
    ).toBe(`🛡️ *Bem-vindo(a) ao sistema!*

Olá, Joana! Sua conta de acesso já está pronta e ativa. ✅

*Como entrar:*
💻 Pelo computador: https://sistema.example/login?empresa=atalaia
📱 Pelo celular (App de Campo):
   1️⃣ Baixe o app: https://x/app.apk
   2️⃣ Abra e informe o código da empresa: *atalaia*
   (ou use no navegador, já preenchido: https://sistema.example/login?app=campo&empresa=atalaia)

*Seus dados de acesso:*
🏢 Código da empresa: *atalaia*
👤 Usuário: *joana.reis*
✉️ E-mail: *joana@example.com*
🔑 Senha provisória: *Serra@1234*

🔒 *Importante:* essa senha é provisória — no primeiro acesso, troque no menu → "Trocar senha".

Qualquer dúvida, é só responder por aqui. 👍`))

  // An empty `linkApk` swaps the numbered install steps for the browser link. The blank line that
  // ends the expected fragment proves that nothing of the steps is left behind.
  test('de campo, onde não há aplicativo para baixar, leva só ao do navegador', () =>
    expect(convite({ ehCampo: true, linkApk: '' })).toContain(`
📱 Pelo celular (App de Campo):
   https://sistema.example/login?app=campo&empresa=atalaia

`))

  test('sem senha, sem e-mail e sem campo, as linhas deles somem', () => {
    // A template made only of spaces counts as absent, so this still checks the default text.
    const texto = convite({}, '   ')
    expect(texto).not.toMatch(/senha|E-mail|celular|[{}]|\n{3}/i)
    expect(texto).toMatch(/\*joana\.reis\*\n\nQualquer dúvida/)
  })
})

describe('modelo do ambiente', () => {
  // The `$&{nome}` row guards two things: `$&` is not treated as a replacement pattern, and a
  // variable inside a value is not filled in turn. `{toString}` guards against names inherited
  // from `Object.prototype`.
  test.each([
    ['nome em branco', convite({ nome: '  ' }, '{nome} e {primeiro_nome}'), 'colega e colega'],
    ['valor não é relido nem interpretado', convite({ senha: '$&{nome}' }, 'Senha {senha}'), 'Senha $&{nome}'],
    ['variável desconhecida fica como está', convite({}, 'Olá {apelido} {toString}'), 'Olá {apelido} {toString}'],
    [
      'blocos na mesma linha, um dentro do outro',
      convite({}, 'Oi{#usuario}, {#email}e{/email}{usuario}{/usuario}!'),
      'Oi, joana.reis!',
    ],
    [
      'bloco dentro de bloco apagado',
      preencherModelo('a\n{#x}\n{#y}\nb\n{/y}\nc\n{/x}\nd', { x: '', y: 'sim' }),
      'a\nd',
    ],
    ['linhas de outro sistema', convite({}, 'a\r\n{#campo}\r\nb\r\n{/campo}\r\n\r\n\r\nc'), 'a\n\nc'],
  ])('%s', (_, texto, esperado) => expect(texto).toBe(esperado))

  // `campo` is reported although it is a valid block name, because it is not in the list of
  // variables. `{saudação}` appears twice and is returned once.
  test('diz quais variáveis nunca serão preenchidas, uma vez cada', () =>
    expect(variaveisDesconhecidas('{#campo}{campo} {saudação} {nome}{/campo} {saudação}')).toEqual([
      'campo',
      'saudação',
    ]))
})

// Expected fragments start at the slash, so the host of the link can vary without breaking these
// cases.
test.each([
  ['com DDD', '(21) 99876-5432', '/5521998765432?text=Ol%C3%A1%20%26'],
  ['com o país', '+55 21 99876-5432', '/5521998765432?text='],
  ['com o zero da ligação', '021 99876-5432', '/5521998765432?text='],
  ['de outro país', '+1 212 555 0123', '/12125550123?text='],
  ['curto demais', '1234', '/?text='],
  ['nenhum', undefined, '/?text='],
])('link da conversa, telefone %s', (_, telefone, trecho) =>
  expect(linkDoWhatsApp('Olá &', telefone)).toContain(trecho),
)

// The result is random, hence 200 draws. The pattern allows words of four to six letters and a
// number from 1000 to 9999.
test('a senha provisória é uma palavra, um @ e quatro números', () => {
  for (let i = 0; i < 200; i++) expect(gerarSenhaProvisoria()).toMatch(/^[A-Z][a-z]{3,5}@[1-9]\d{3}$/)
})
