/*
 * Browser journeys that follow a publication from the team's console to the people it affects: an
 * HR user's open payroll, an accountant's pending decisions and a client's list of job positions.
 * Each journey opens separate sessions against the same server and checks one screen after acting
 * on another. The steps depend on each other, since a later expectation relies on what an earlier
 * one published or saved.
 */
import type { ServidorProprio } from '@ferramentas/base/servidorProprio'
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { jsPDF } from 'jspdf'
import { abrirClienteProprio, abrirComoContador, SUL } from '@/contador/paraPercursos'
import { criarConta, ligarACentral, vincularContador } from '@/contador/paraTestes'
import { EXTRATO } from './convencoes/paraTestes'

// The fixed clock supports the literal dates below: the undo is stamped 30/11/2026, and an
// agreement ending on 31/12/2026 expires in 31 days.
percurso.use({ agora: '2026-11-30 18:00' })

const equipeInteira = ({ meios }: ServidorProprio) => criarConta(meios, 'equipe@plataforma.example', { equipe: true })
/**
 * The exact match keeps 'Publicar' from also hitting 'Publicar um valor'. It has no effect when a
 * regular expression is given.
 */
const botao = (pagina: Page, name: string | RegExp) => pagina.getByRole('button', { name, exact: true })
const janela = (pagina: Page) => pagina.getByRole('dialog')

/** Numa lista comprida só existem as opções à vista: procura-se primeiro. */
async function escolherInformacao(equipe: Page, nome: string) {
  await janela(equipe).getByRole('combobox', { name: 'Informação' }).click()
  // Typing goes to whatever has focus, so the combobox must have been clicked just before.
  await equipe.keyboard.type(nome)
  await equipe.getByRole('option', { name: nome, exact: true }).click()
}

/**
 * Builds a real PDF in memory, one array entry per text line, so the upload goes through actual
 * text extraction without a fixture on disk.
 */
const pdfCom = (linhas: string[]) =>
  Buffer.from(new jsPDF({ format: 'a4' }).setFontSize(9).text(linhas, 15, 15).output('arraybuffer'))

percurso(
  'a tabela do INSS publicada no console entra na folha aberta do RH, e desfeita sai',
  async ({ abrir, servidor }) => {
    const VIGILANTE = 'Valdemar Antunes Rocha'
    const rh = await abrir('rh', '/app/prefolha?mes=2027-01')
    // A locator is evaluated again at each use, so this one serves both to find the warning now
    // and to prove later that it is gone.
    const semTabela = rh.getByText('A tabela do INSS de 2027 ainda não está na Base')
    await rh.getByRole('button', { name: /^Checkup da folha/ }).click()
    // Asks only for presence in the DOM, not visibility. It establishes that the warning existed,
    // without which its later absence would prove nothing.
    await expect(semTabela.first()).toBeAttached()
    await rh.getByLabel('Nome, matrícula, cargo ou posto').fill(VIGILANTE)
    await rh.getByRole('row', { name: VIGILANTE }).click()
    // This page is never reloaded: the same open panel must show the discount before publication,
    // after it and after the undo.
    const inss = janela(rh).getByRole('region', { name: 'Descontos' })
    // The \s accepts the non-breaking space that currency formatting may put after R$.
    await expect(inss).toContainText(/INSSR\$\s278,97/)

    const equipe = await abrir(await equipeInteira(servidor), '/console?secao=base-fiscal')
    await botao(equipe, 'Publicar um valor').click()
    await escolherInformacao(equipe, 'Tabela do INSS do empregado')
    // INSS is charged progressively, so a higher first ceiling leaves more of the salary at the
    // lowest rate. That is why the discount drops by 1,18, from 278,97 to 277,79.
    await janela(equipe).getByLabel('1ª faixa, até (R$)').fill('1.700,00')
    await janela(equipe).getByLabel('Começa a valer em').fill('01/01/2027')
    await janela(equipe)
      .getByRole('textbox', { name: 'Norma', exact: true })
      .fill('Portaria Interministerial MPS/MF 1/2027')
    await escolher(equipe, 'Liberar para', 'Todos os clientes')
    // Lower case on purpose serves as a case here: the confirmation word is accepted either way,
    // as the next journey types it in capitals.
    await janela(equipe).getByLabel('Digite PUBLICAR para confirmar').fill('publicar')
    await botao(equipe, 'Publicar').click()
    await expect(equipe.getByText(/^Publicado na Base: Tabela do INSS do empregado\./)).toBeVisible()
    await expect(inss).toContainText(/INSSR\$\s277,79/)
    await expect(semTabela).toHaveCount(0)

    await botao(equipe, 'Desfazer').click()
    await janela(equipe).getByLabel('Por que desfaz').fill('Saiu uma retificação.')
    await janela(equipe).getByLabel('Digite DESFAZER para confirmar').fill('desfazer')
    // Searched inside the dialog because the button that opened it has the same name.
    await janela(equipe).getByRole('button', { name: 'Desfazer' }).click()
    // Back to the exact first amount, which shows that undoing restores the earlier calculation.
    await expect(inss).toContainText(/INSSR\$\s278,97/)
    await expect(equipe.getByText(/desfeita em 30\/11\/2026/)).toBeVisible()
  },
)

percurso('publicado para um cliente, o contador dele decide sobre o seu próprio valor', async ({ abrir, servidor }) => {
  const { meios } = servidor
  const { orgId, raiz } = await abrirClienteProprio(servidor)
  await ligarACentral(meios, orgId)
  const conta = await vincularContador(meios, orgId, { empresas: [SUL] })
  // The accountant's own published value is written straight to the database, already in force. In
  // this unit 10_000 is what the screen later shows as 1%.
  await meios.banco.gravar(`${raiz}/contabil_valores/meu`, {
    empresaId: SUL,
    chave: 'retencao.csrf.aliquota_total',
    dimensoes: {},
    escopo: { tipo: 'cnpj', id: SUL },
    valor: 10_000,
    unidade: 'percentual',
    vigencia: { inicio: '2026-01-01', fim: null },
    situacao: 'publicado',
    seq: 1,
    publicadoEm: '2026-01-05T12:00:00.000Z',
  })
  const equipe = await abrir(await equipeInteira(servidor), '/console?secao=base-fiscal')
  await botao(equipe, 'Publicar um valor').click()
  await escolherInformacao(equipe, 'Retenção de PIS/COFINS/CSLL')
  await janela(equipe).getByLabel('Valor (%)').fill('4,8')
  await janela(equipe).getByLabel('Começa a valer em').fill('01/12/2026')
  await janela(equipe).getByRole('textbox', { name: 'Norma', exact: true }).fill('Lei nova')
  await janela(equipe).getByLabel('Digite PUBLICAR para confirmar').fill('PUBLICAR')
  // First attempt without choosing a client: it must be refused with a message and leave the
  // dialog open, so that the second click publishes with the form still filled in.
  await botao(equipe, 'Publicar').click()
  await expect(janela(equipe).getByText('Escolha os clientes que recebem.')).toBeVisible()
  await janela(equipe).getByText('Grupo Aurora').click()
  await botao(equipe, 'Publicar').click()
  await expect(equipe.getByText(/Só o ambiente de teste: Grupo Aurora/)).toBeVisible()

  const rita = await abrirComoContador({ servidor, abrir }, conta, orgId, '/contador/atualizacoes')
  // Both figures must appear together, the new 4,8% and the accountant's 1%, because the decision
  // is between them.
  await expect(rita.getByText(/A lei muda para 4,8% a partir de 01\/12\/2026; .*publicou: 1%/)).toBeVisible()
  // The first click opens the field for the reason; the click after filling it in, on a button of
  // the same name, confirms the choice.
  await botao(rita, 'Manter o meu valor').click()
  await rita.getByLabel(/^Por que o seu valor continua certo/).fill('A empresa tem liminar até 2028.')
  await botao(rita, 'Manter o meu valor').click()
  await expect(rita.getByText('Nenhuma atualização espera a sua decisão')).toBeVisible()
})

percurso(
  'a convenção lida do PDF dá os pisos aos clientes, e a vigência seguinte é outro registro',
  async ({ abrir, servidor }) => {
    const equipe = await abrir(await equipeInteira(servidor), '/console?secao=convencoes')
    const enviar = (linhas: string[]) =>
      equipe
        .getByLabel('Extrato do Mediador')
        .setInputFiles({ name: 'cct.pdf', mimeType: 'application/pdf', buffer: pdfCom(linhas) })
    // An unrelated PDF goes first, to show that a refusal does not block the next upload through
    // the same input.
    await enviar(['Um papel qualquer'])
    await expect(equipe.getByText(/^Não reconheci este arquivo como extrato/)).toBeVisible()
    // Swaps the state suffix in every line of the sample, so the agreement is read as one from RJ.
    await enviar(EXTRATO.map(linha => linha.replaceAll('/RN', '/RJ')))
    await expect(equipe.getByText('Li 2 função(ões) do PDF. Confira e salve.')).toBeVisible()
    await janela(equipe).getByLabel('Nome').fill('Vigilância do Rio')
    await janela(equipe).getByLabel('Acaba em').fill('31/12/2026')
    await botao(equipe, 'Guardar').click()
    await expect(equipe.getByText(/^Convenção guardada com o PDF\. Ela já vale em TODOS/)).toBeVisible()
    await expect(equipe.getByText('vence em 31 dias')).toBeVisible()

    const { admin, raiz } = await abrirClienteProprio(servidor)
    // The client has only an active 'Vigilante' position and no salary of its own, so the floor of
    // 2.100,50 seen below can only come from the saved agreement.
    await servidor.meios.banco.gravar(`${raiz}/config/dp`, { cargos: [{ nome: 'Vigilante', ativo: true }] })
    const doCliente = await abrir(admin, '/app/organizacao?aba=cargos')
    await expect(doCliente.getByText(/^piso R\$\s2\.100,50$/)).toBeVisible()

    await botao(equipe, 'Acrescentar a vigência nova').click()
    await janela(equipe).getByLabel('Começa em').fill('01/01/2027')
    await botao(equipe, 'Guardar').click()
    // With a following period registered, the expiry warning goes away although the first period
    // still ends on the same day.
    await expect(equipe.getByText('vence em 31 dias')).toBeHidden()
    // Two rows with the same name show that the new period was added beside the old one instead of
    // overwriting it.
    await expect(equipe.getByRole('row', { name: /Vigilância do Rio/ })).toHaveCount(2)
  },
)
