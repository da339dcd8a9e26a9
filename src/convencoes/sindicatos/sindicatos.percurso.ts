/*
 * Drives the unions screens in a browser through three journeys: importing and activating an
 * agreement, switching the rules on and off, and registering a 5% adjustment. Each journey acts
 * through visible roles and labels, then checks the result on screen, on other open pages or
 * directly in the database. Steps within a journey depend on the ones before it, because each
 * continues from the data the last one left.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'

percurso.use({ agora: '2026-11-30 18:00' })

async function aba(pagina: Page, name: string) {
  await pagina.getByRole('radio', { name, exact: true }).click()
  // Waits for the radio to be checked, so the next step does not act on the previous tab.
  await pagina.getByRole('radio', { name, exact: true, checked: true }).waitFor()
}
/**
 * Dialogs can stack, and the last one in the document is taken as the one on top. That matters
 * when two in a row have a button with the same label, as in the adjustment journey.
 */
const naJanela = (pagina: Page, name: string) =>
  pagina.locator('[role=dialog], [role=alertdialog]').last().getByRole('button', { name, exact: true }).last().click()

percurso('o RH importa um acordo da biblioteca, dá o CNPJ, ativa e vê quem ele rege', async ({ abrir, servidor }) => {
  const ACORDO = 'Acordo de exemplo — Asseio e conservação'
  const rh = await abrir('rh', '/app/sindicatos')
  async function importar(botao: string, resposta: string) {
    await rh.getByRole('button', { name: 'Importar da biblioteca' }).click()
    await rh
      .getByRole('dialog')
      .getByRole('listitem')
      .filter({ hasText: ACORDO })
      .getByRole('button', { name: botao, exact: true })
      .click()
    await rh.getByText(resposta).waitFor()
    await naJanela(rh, 'Fechar')
  }
  await importar('Importar', 'Falta o CNPJ do sindicato.')

  await aba(rh, 'Sindicatos')
  await rh.getByRole('row', { name: ACORDO }).click()
  await rh.getByRole('dialog').getByLabel('Nome').fill('Sindicato do asseio')
  await rh.getByRole('dialog').getByLabel('CNPJ').fill('11222333000181')
  await naJanela(rh, 'Salvar')
  await rh.getByText('Sindicato gravado.').waitFor()

  await aba(rh, 'Convenções')
  // Clicking the status text also proves the imported agreement is still a draft.
  await rh.getByRole('row', { name: ACORDO }).getByText('Só rascunho').click()
  await escolher(rh, 'Situação', 'Ativa')
  await naJanela(rh, 'Salvar')
  // This first save is expected to be refused: a collective agreement needs a signing company. The
  // dialog stays open, so ticking "Serviços" and saving again completes the activation.
  await rh.getByText('Acordo coletivo precisa da empresa que assinou.').first().waitFor()
  await rh.getByRole('dialog').locator('label', { hasText: 'Serviços' }).click()
  await naJanela(rh, 'Salvar')
  await expect(rh.getByRole('row', { name: ACORDO })).toContainText('Vigente')

  await aba(rh, 'Pessoas')
  // The CNPJ was typed as bare digits, 11222333000181, and must appear here with its punctuation.
  await rh.getByRole('row', { name: ACORDO }).first().getByText('11.222.333/0001-81').click()
  await expect(rh.getByRole('dialog')).toContainText('prevalece sobre a convenção (CLT art. 620)')
  await naJanela(rh, 'Fechar')

  // Reads both stored documents, the paths ending in sindicatos/sind_bib_exemplo-asseio and
  // instrumentos/ins_bib_exemplo-asseio.
  const guardados = () =>
    Promise.all(
      ['sindicatos/sind', 'instrumentos/ins'].map(onde =>
        servidor.meios.banco.ler(`${RAIZ}/${onde}_bib_exemplo-asseio`),
      ),
    )
  const antes = await guardados()
  // Importing the same version again must leave both documents identical, including the CNPJ, name
  // and status edited above.
  await importar('Importar versão', 'Esta versão já está no seu cadastro.')
  expect(await guardados()).toEqual(antes)
})

percurso('o RH vira a chave: o noturno e o vale seguem o acordo, e voltam quando ela desliga', async ({ abrir }) => {
  const VIGILANTE = 'Josué Mendes Lima'
  // The payroll and record pages open once and are never reloaded here, so later checks also prove
  // that they follow the switch while open.
  const [rh, folha, ficha] = await Promise.all([
    abrir('rh', '/app/sindicatos?aba=pessoas'),
    abrir('rh', '/app/prefolha'),
    abrir('rh', '/app/funcionarios?ficha=pessoa-082&aba=beneficios'),
  ])
  await folha.getByLabel('Nome, matrícula, cargo ou posto').fill(VIGILANTE)
  await folha.getByRole('row', { name: VIGILANTE }).click()
  // Both assertions retry until the text appears, which gives the open pages time to update after
  // a click.
  async function conferir(noturno: string, vale: string) {
    await expect(folha.getByRole('dialog').getByRole('region', { name: 'Proventos' })).toContainText(noturno)
    await expect(ficha.getByRole('main')).toContainText(vale)
  }
  await conferir('281,33', '36,50')

  const chave = rh.getByRole('region', { name: 'Chave dos sindicatos' })
  await chave.getByRole('button', { name: 'Virar a chave' }).click()
  await naJanela(rh, 'Virar a chave')
  await conferir('421,99', '42,00')

  await rh.getByText('Regras opcionais').click()
  const abrangencia = rh.getByRole('region', { name: 'Abrangência dos acordos' })
  await abrangencia.getByRole('button', { name: 'Começar a comparação' }).click()
  await naJanela(rh, 'Começar')
  // Turning this on right after starting the comparison must be refused with the message awaited
  // below.
  await abrangencia.getByRole('button', { name: 'Ligar' }).click()
  await rh.getByText('Compare uma competência inteira antes de ligar').waitFor()

  // Switching off must bring back the two starting values, 281,33 and 36,50.
  await chave.getByRole('button', { name: 'Desligar' }).click()
  await naJanela(rh, 'Desligar')
  await conferir('281,33', '36,50')
})

percurso(
  'o RH põe três pessoas numa convenção por exceção e registra o reajuste de 5%, uma vez só',
  async ({ abrir, servidor }) => {
    const CONVENCAO = 'Convenção de exemplo — Limpeza de Niterói'
    const { banco } = servidor.meios
    const pessoas = ['pessoa-081', 'pessoa-083', 'pessoa-084'].map((id, i) => ({
      ficha: `${RAIZ}/funcionarios/${id}`,
      nome: `Abel Cedido ${i + 1}`,
    }))
    // Fixes the starting point so the sums are predictable: 200,000 cents plus 5% is 210,000, a
    // rise of R$ 100,00 each and R$ 300,00 for the three. The empty contract history lets the
    // final check expect a single entry.
    for (const { ficha, nome } of pessoas)
      await banco.atualizar(ficha, {
        nome,
        status: 'Ativo',
        admissao: '2020-02-03',
        salarioCentavos: 200_000,
        vigenciasContratuais: [],
      })
    const rh = await abrir('rh', '/app/sindicatos?aba=pessoas')
    for (const { nome } of pessoas) await rh.getByText(nome, { exact: true }).click()
    // The count in the label confirms that all three clicks selected someone.
    await rh.getByRole('button', { name: 'Exceção manual (3)' }).click()
    await escolher(rh, 'Vale para estas pessoas', CONVENCAO)
    await rh.getByLabel('Motivo (fica no histórico)').fill('Parecer do jurídico de 20/11')
    await naJanela(rh, 'Gravar a exceção')
    await rh.getByText('Exceção gravada para 3 pessoa(s).').waitFor()

    await aba(rh, 'Convenções')
    const abrirPrevia = () =>
      rh.getByRole('row', { name: CONVENCAO }).getByRole('button', { name: 'Prévia do reajuste' }).click()
    const previa = rh.getByRole('dialog', { name: 'Prévia do reajuste' })
    await abrirPrevia()
    for (const { nome } of pessoas) await previa.getByText(nome, { exact: true }).click()
    await naJanela(rh, 'Registrar o reajuste')
    await rh.getByText(/Os salários sobem R\$\s300,00 por mês/).waitFor()
    // The first click only leads to the total; this second one, on the button of the same name,
    // confirms the write.
    await naJanela(rh, 'Registrar o reajuste')
    await rh.getByText('3 reajuste(s) registrado(s).').waitFor()
    await naJanela(rh, 'Fechar')
    await abrirPrevia()
    // Quem já o tem fica no fim, que pode ser noutra página.
    await previa.getByRole('button', { name: 'Pessoa', exact: true }).click()
    for (const { ficha, nome } of pessoas) {
      await expect(previa.getByRole('row', { name: nome })).toContainText('Já tem o reajuste desta versão')
      // Without a checkbox the person cannot be chosen again, which is how the adjustment is kept
      // to one time.
      await expect(previa.getByRole('checkbox', { name: nome })).toHaveCount(0)
      // Polls the stored record until it matches. The array must have exactly one entry, so a
      // duplicate registration would fail here.
      await expect
        .poll(() => banco.ler(ficha))
        .toMatchObject({
          salarioCentavos: 210_000,
          vigenciasContratuais: [{ motivo: 'dissidio' }],
        })
    }

    // The same change must be readable in the contract history, as the old salary followed by the
    // new one.
    const ficha = await abrir('rh', '/app/funcionarios?ficha=pessoa-084&aba=contrato')
    await expect(ficha.getByRole('list', { name: 'Histórico do contrato' })).toContainText(
      /R\$\s2\.000,00 → R\$\s2\.100,00/,
    )
  },
)
