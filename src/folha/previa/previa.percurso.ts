/*
 * Walks through the payroll preview in a real browser, as the RH and as the Financeiro. Elements
 * are found by their accessible roles, names and visible text, so renaming a button or a region
 * breaks the journey that uses it. Some journeys also write straight to the database while the
 * page is open, to check that the screen follows without a reload, or delete a record before
 * opening to create the problem to be solved.
 */
import { CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { papelDoBotao } from '@/escalas/relatorios/paraPercursos'

// The fixed clock decides the month that opens when the address has none, and the date written on
// a posto's check.
percurso.use({ agora: '2026-11-30 18:00' })

const VIGILANTE = 'Valdemar Antunes Rocha'

percurso('o RH abre novembro e vê a conta do vigilante, que segue a ficha', async ({ abrir, servidor }) => {
  const rh = await abrir('rh', '/app/prefolha')
  await expect(rh.getByText('11/2026', { exact: true })).toBeVisible()
  await rh.getByLabel('Nome, matrícula, cargo ou posto').fill(VIGILANTE)
  await rh.getByRole('row', { name: VIGILANTE }).click()

  const janela = rh.getByRole('dialog', { name: VIGILANTE })
  // The earnings add up: 2.502,40 plus 30% of it, 750,72, make 3.253,12.
  await expect(janela.getByRole('region', { name: 'Proventos' })).toContainText(/2\.502,40.*750,72.*3\.253,12/)
  // Label and amount are separate elements with no space between their texts, hence "INSSR$". The
  // \s accepts the non-breaking space that currency formatting puts after the sign.
  await expect(janela.getByRole('region', { name: 'Descontos' })).toContainText(/INSSR\$\s278,97IRRFR\$\s0,00/)
  await expect(janela.getByRole('region', { name: 'Custo' })).toContainText(/FGTSR\$\s260,25/)
  // The label and its value share a parent, so the search climbs one level. The value is 3.253,12
  // less 278,97 of INSS.
  await expect(janela.getByText('Líquido a receber').locator('..')).toContainText('2.974,15')

  const papel = await papelDoBotao(janela.getByRole('button', { name: 'Imprimir holerite' }))
  // Both copies on the paper must carry the same figures, in this order.
  for (const via of ['1ª via', '2ª via'])
    await expect(papel.getByRole('region', { name: via })).toContainText(
      /2\.502,40INSSR\$\s278,97.*750,72.*Total de proventosR\$\s3\.253,12.*260,25.*2\.974,15.*novembro de 2026/,
    )
  await papel.close()

  // Changes the record with the window still open. Without the 750,72 the earnings are 2.502,40,
  // and the INSS falls from 278,97 to 200,90, which leaves the 2.301,50 expected below.
  await servidor.meios.banco.atualizar(`${RAIZ}/funcionarios/folha-vigilante`, {
    adicionalPericulosidade: false,
    valeDesde: 'sempre',
  })
  await expect(janela.getByText('Líquido a receber').locator('..')).toContainText('2.301,50')
})

percurso('quem corrige uma das pessoas do checkup volta a ele como o deixou', async ({ abrir }) => {
  for (const aparelho of [{}, CELULAR]) {
    const rh = await abrir('rh', '/app/prefolha', aparelho)
    // On the phone the checkup sits behind a button, which has to be opened first. The comparison
    // is by identity and works because the loop holds the CELULAR object itself.
    if (aparelho === CELULAR) await rh.getByRole('button', { name: /^(Números, conferência|Impede fechar)/ }).click()
    const checkup = rh.getByRole('region', { name: 'Checkup da folha' })
    await checkup.getByRole('button', { name: /^Checkup da folha/ }).click()
    await checkup.getByText(/ abaixo do piso da convenção/).click()
    await checkup.getByRole('button', { name: /^e mais/ }).click()
    const pessoas = checkup.getByRole('link')
    // The texts are kept after the list is expanded, so the check on the way back proves that the
    // open finding and the longer list, in the same order, were both restored.
    const aVista = await pessoas.allInnerTexts()
    await pessoas.last().click()
    // Waits for the address to leave the preview; going back before that could leave from the
    // wrong page.
    await expect(rh).not.toHaveURL(/prefolha/)
    await rh.goBack()
    await expect(pessoas).toHaveText(aVista)
    await expect(pessoas.last()).toBeVisible()
  }
})

percurso('do checkup, cada batida esquecida se corrige em cinco cliques', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  // In ascending order, the first result is the earliest exit from 17:00 of 12 November, São Paulo
  // time. Deleting it leaves that day with an entry and no exit.
  const [saida] = await banco.buscar(`${RAIZ}/pontos`, {
    filtros: [
      ['tipo', '==', 'Saída'],
      ['data', '>=', '2026-11-12T20:00:00.000Z'],
    ],
    ordem: [['data', 'asc']],
  })
  await banco.apagar(`${RAIZ}/pontos/${saida!.id}`)
  const rh = await abrir('rh', '/app/prefolha')
  const botao = (name: string | RegExp) => rh.getByRole('button', { name })
  const checkup = rh.getByRole('region', { name: 'Checkup da folha' })
  await checkup.getByRole('button', { name: /^Checkup da folha/ }).click()
  const achado = checkup.getByRole('listitem').filter({ hasText: '1 pessoa com batida faltando' })
  // The five clicks of the title are counted from here, with the checkup already open.
  await achado.getByText(/com batida faltando/).click()

  await achado.getByRole('link').click()
  await botao('12/11 (sem a saída)').click()
  await botao('Preencher pela escala').click()
  await botao('Salvar horários').click()
  // Waits for the day to lose its mark before going back, so that the checkup is not opened ahead
  // of the save.
  await expect(botao('12/11 (sem a saída)')).toBeHidden()
  await rh.goBack()
  // A finding that remains must show up first: it proves that the checkup is back and open,
  // without which the count of zero below would also pass on a page still loading.
  await expect(checkup.getByText(/ abaixo do piso da convenção/)).toBeVisible()
  await expect(achado).toHaveCount(0)
})

percurso('o Financeiro confere um posto, vê quem mudou nele e desfaz a conferência', async ({ abrir, servidor }) => {
  const financeiro = await abrir('financeiro', '/app/prefolha?mes=2026-11')
  await financeiro.getByRole('radio', { name: 'Postos', exact: true }).click()
  // The name is narrowed by the text "Vigilância", since one name can belong to more than one
  // card.
  const cartao = financeiro.getByRole('article', { name: 'Sem alocação' }).filter({ hasText: 'Vigilância' })
  await cartao.getByRole('button', { name: 'Conferi este posto' }).click()
  await expect(cartao).toContainText(/Conferido por .* em 30\/11\/2026/)

  await servidor.meios.banco.atualizar(`${RAIZ}/funcionarios/folha-vigilante`, {
    adicionalPericulosidade: false,
    valeDesde: 'sempre',
  })
  // A change after the check does not erase it: the card names the person and the direction of the
  // cost, and offers a new check.
  await expect(cartao).toContainText(`${VIGILANTE}: custo caiu`)
  await cartao.getByRole('button', { name: 'Conferir de novo' }).click()
  await expect(cartao).toContainText('Conferido por')
  await cartao.getByRole('button', { name: 'desfazer' }).click()
  await expect(cartao.getByRole('button', { name: 'Conferi este posto' })).toBeVisible()

  await cartao.getByRole('button', { name: 'Sem alocação' }).click()
  await expect(financeiro.getByText('Sem alocação: líquido de')).toBeVisible()

  // Listening starts before the clicks, and the promise is awaited after them; otherwise the
  // download could happen with nobody waiting.
  const baixado = financeiro.waitForEvent('download')
  await financeiro.getByRole('button', { name: 'Mais ações da folha' }).click()
  await financeiro.getByRole('menuitem', { name: 'Planilha de compra do VT' }).click()
  expect((await baixado).suggestedFilename()).toBe('compra-vt-2026-11.xlsx')
})
