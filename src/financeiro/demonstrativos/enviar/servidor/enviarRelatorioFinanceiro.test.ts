/*
 * Exercises the report e-mail function through the real client call, against a test server and a
 * test SMTP that keeps the letters it accepts. The server starts with the SMTP's variables, so the
 * SMTP has to open first. Cases start from PEDIDO and override only what they test.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeEach, expect, test } from 'vitest'
import { subirPdfParaEnvio } from '@/data/arquivos/envios'
import { ligarAmbiente } from '@/sessao/ambiente'

const smtp = await abrirSmtpDeTeste()
afterAll(() => smtp.fechar())
const servidor = await abrirServidorDosTestes({ variaveis: smtp.variaveis })
ligarAmbiente(AMBIENTE_DE_TESTE)
const { banco, uids } = servidor
const enviar = noServidor<typeof import('./enviarRelatorioFinanceiro.funcao')>('enviarRelatorioFinanceiro')
/**
 * Pads a PDF header with spaces up to the wanted size: the header takes 9 characters, so subir(20)
 * adds 11.
 */
const subir = (bytes: number) => subirPdfParaEnvio(uids.Financeiro, new Blob(['%PDF-1.4\n'.padEnd(bytes)]))
const PASTA = `orgs/${AMBIENTE_DE_TESTE}/relatorios`
const PEDIDO = { caminho: '', relatorio: 'dfc-gerencial', recorte: ['Regime de caixa'], para: ['ana@x.example'] }

// The upload goes to the Financeiro user's folder, so the sign-in comes first. `||=` uploads just
// once and later cases reuse the path.
beforeEach(async () => {
  await entrarNoTeste(servidor, 'Financeiro')
  PEDIDO.caminho ||= await subir(20)
})

// The second value is the expected piece of the error; /./ accepts any message, as that address
// with a line break only has to be refused.
test.each([
  [{ caminho: `${PASTA}/${uids.Admin}/a.pdf` }, 'sua pasta'],
  [{ caminho: `${PASTA}/${uids.Financeiro}/../../funcionarios/a.pdf` }, 'sua pasta'],
  [{ relatorio: 'holerite' }, 'não é um relatório financeiro'],
  [{ para: [] }, 'pelo menos um'],
  [{ para: [...'abcdef'].map(letra => `${letra}@x.example`) }, 'No máximo 5'],
  [{ para: ['ana@x.example\nBcc: eva@x.example'] }, /./],
  [{ para: ['inexistente@x.example'] }, 'recusou'],
])('nada sai com o pedido torto %#', async (torto, motivo) => {
  await expect(enviar({ ...PEDIDO, ...torto })).rejects.toThrow(motivo)
  expect(smtp.cartas).toEqual([])
})

// The upload has to succeed for the case to pass: the refusal is expected from the function, not
// from `subir`.
test('o PDF de 15 MB não vai', async () =>
  expect(enviar({ ...PEDIDO, caminho: await subir(15 * 1_048_576) })).rejects.toThrow('grande demais (15 MB'))

test('cada um recebe a sua carta, quem faltou é dito e o envio fica na trilha', async () => {
  const para = ['ana@x.example', 'inexistente@x.example', 'Bia@x.example']
  // A single entry of some 600 characters, like the list of company names that `recorte` must have
  // room for.
  const recorte = [`Só estas empresas: ${Array(20).fill('Vigilância Patrimonial Ltda.').join(', ')}`]
  expect(await enviar({ ...PEDIDO, para, recorte, recado: '<b>Veja</b>' })).toMatchObject({
    paraMascarado: 'an***@x.example, bi***@x.example',
    parcial: 'Não foi possível enviar para in***@x.example.',
  })
  // One address per letter, an empty HTML part and the tags still literal in the text show that
  // the message was not turned into markup.
  const carta = {
    para: { length: 1 },
    responderPara: servidor.emailDe('Financeiro'),
    html: '',
    texto: expect.stringContaining('<b>Veja</b>'),
    anexos: [{ nome: 'dfc-gerencial.pdf' }],
  }
  expect(smtp.cartas).toMatchObject([carta, carta])
  expect(await banco.buscar(`orgs/${AMBIENTE_DE_TESTE}/logs`)).toMatchObject([{ alvo: 'DFC gerencial' }])
})

test('o RH não manda relatório financeiro', async () => {
  await entrarNoTeste(servidor, 'RH')
  await expect(enviar(PEDIDO)).rejects.toMatchObject({ code: 'permission-denied' })
})
