/*
 * Drives the absence screens in a browser, from launching a leave to what each role may see of it.
 * Each journey first writes its own employee through the server-side database, then acts through
 * pages opened under a role, and checks both the screen and the stored documents. The first
 * journey follows one long leave into the INSS and tests access, the second changes and rejects
 * leaves while another page watches the attendance, and the third answers the same-illness
 * question. The expected dates depend on the fixed clock set below.
 */
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { documentoPorCaminho, lerDocumento } from '@nuvem/cliente/banco'
import { enderecoDaFuncao } from '@nuvem/cliente/funcoes'
import type { Banco } from '@nuvem/servidor/banco'
import { expect } from '@playwright/test'
import { caminhoProtegidoDe } from '@/data/arquivos/nomes'
import type { DetalheDaOcorrencia } from '../tipos'

// The form proposes 30/11/2026 as the first day, and the deadlines count as met or missed, because
// of this clock.
percurso.use({ agora: '2026-11-30 18:00' })

/**
 * Kept inline so that the upload needs no image on disk.
 */
const FOTO = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

/**
 * The ids are fixed because the journeys query by 'lia' and build their own records on 'adega'.
 * The admission date varies: the second journey has her start on 23/11/2026, the first day of its
 * absences.
 */
async function admitirALia(banco: Pick<Banco, 'gravar'>, admissao: string) {
  await banco.gravar(`${RAIZ}/postos/adega`, { nome: 'Adega', clienteId: 'cliente-01' })
  await banco.gravar(`${RAIZ}/funcionarios/lia`, { nome: 'Lia Prado', status: 'Ativo', admissao })
  await banco.gravar(`${RAIZ}/escalas/lotacao-lia`, {
    funcionarioId: 'lia',
    postoId: 'adega',
    status: 'Ativo',
    tipoJornada: '5x2',
    horaEntrada: '08:00',
    horaSaida: '17:00',
  })
}

// From 12/11 to 01/12 there are 19 days in November and one in December, so 20. The first 15 end
// on 26/11, which is why the INSS period stored further down starts on 27/11 and ends with the
// leave.
percurso('um atestado de 20 dias passa ao INSS; a operação só vê os dias', async ({ abrir, servidor, nuvemDe }) => {
  const { banco } = servidor.meios
  await admitirALia(banco, '2025-01-06')
  const rh = await abrir('rh', '/app/ocorrencias')
  await rh.getByRole('button', { name: 'Nova ausência' }).click()
  await rh.getByRole('combobox', { name: 'Pessoa', exact: true }).fill('Lia Prado')
  await rh.getByRole('option', { name: /^Lia Prado/ }).click()
  await expect(rh.getByLabel('Primeiro dia')).toHaveValue('30/11/2026')
  await escolher(rh, 'Motivo', 'Atestado médico')
  await rh.getByLabel('Primeiro dia').fill('12/11/2026')
  await rh.getByLabel('Último dia').fill('01/12/2026')
  // Typed in lower case and without the dot; the list must show M54.5.
  await rh.getByRole('combobox', { name: 'CID', exact: true }).fill('m545')
  await escolher(rh, 'Quem assinou', 'Cadastrar um profissional novo…')
  await rh.getByLabel('Nome no carimbo').fill('Rui Matos')
  // The dot and the leading zero must go: the list shows 52123, and the same number forms the id
  // of the stored professional.
  await rh.getByLabel('Número do registro').fill('052.123')
  await escolher(rh, 'UF do registro', 'RJ')
  await rh
    .getByRole('dialog')
    .locator('input[type=file]')
    .setInputFiles({ name: 'papel.png', mimeType: 'image/png', buffer: FOTO })
  // The double click tries to submit twice. The text assertion below expects a single list item,
  // so a duplicate launch would fail it.
  await rh.getByRole('button', { name: 'Registrar', exact: true }).dblclick()
  const linha = rh.getByRole('list', { name: 'Ausências lançadas' }).getByRole('listitem')
  await expect(linha).toHaveText(
    /12\/11\/2026 → 01\/12\/2026 · 20 dias.*abonada.*Rui Matos — CRM 52123\/RJ.*CID M54\.5/,
  )

  await rh.getByRole('button', { name: 'Passar ao INSS' }).click()
  // The thirtieth day counting 12/11 as the first: 19 days in November plus 11 in December.
  await expect(rh.getByText('Pedir o benefício até 11/12/2026')).toBeVisible()
  await rh.getByRole('button', { name: 'Acompanhar o INSS' }).click()
  await rh.getByLabel('Data do pedido').fill('27/11/2026')
  await rh.getByLabel('Dia da perícia').fill('03/12/2026')
  await rh.getByLabel('Hora da perícia').fill('09:15')
  await rh.getByRole('button', { name: 'Salvar o acompanhamento' }).click()
  await expect(rh.getByText('INSS: Pedido — em análise')).toBeVisible()
  const dela = { filtros: [['funcionarioId', '==', 'lia']] as [string, '==', string][] }
  // Polled because the write may land after the screen has changed. The array must match in length
  // too, so a second period for her would fail.
  await expect
    .poll(() => banco.buscar(`${RAIZ}/escalas_zeradas`, dela))
    .toMatchObject([{ inicio: '2026-11-27', fim: '2026-12-01' }])
  await expect.poll(() => banco.ler(`${RAIZ}/cadastros_saude/p_CRM_RJ_52123`)).toMatchObject({ nome: 'Rui Matos' })
  await navegar(rh, '/app/prazos-dp')
  await rh.getByPlaceholder('Buscar pelo nome…').fill('Lia Prado')
  await expect(rh.getByText(/Perícia em 03\/12\/2026, às 09:15/)).toBeVisible()

  const operacao = await abrir('operacoes', '/app/ocorrencias')
  await operacao.getByPlaceholder('Buscar por nome').fill('Lia Prado')
  await operacao.getByRole('row', { name: /Lia Prado 30\/11\/2026/ }).click()
  // A plain string has to match the whole text, so a doctor's name or a CID leaking into this list
  // breaks the test.
  await expect(operacao.getByRole('list', { name: 'Ausências lançadas' })).toHaveText(
    'Atestado12/11/2026 → 01/12/2026 · 20 diasabonada',
  )
  const nuvem = await nuvemDe('operacoes')
  // The server-side database finds the ids; the reads that must be denied then go through the
  // client of operacoes, under its own permissions.
  const [dia] = await banco.buscar<DetalheDaOcorrencia>(`${RAIZ}/ocorrencias_detalhe`, dela)
  for (const caminho of [`ocorrencias_detalhe/${dia!.id}`, `ocorrencias_saude/${dia!.grupoId}`])
    await expect(lerDocumento(documentoPorCaminho(nuvem.banco, `${RAIZ}/${caminho}`))).rejects.toMatchObject({
      code: 'permission-denied',
    })
  // Asks for the attachment over HTTP with the token of each role, so the refusal is tested at the
  // function itself and not by a button missing from the screen.
  const pedirOPapel = async (papel: 'rh' | 'operacoes' | 'financeiro') => {
    const deQuem = await nuvemDe(papel)
    const resposta = await fetch(enderecoDaFuncao('arquivoProtegido', deQuem), {
      method: 'POST',
      headers: { Authorization: `Bearer ${await deQuem.autenticacao.token()}`, 'Content-Type': 'application/json' },
      body: JSON.stringify({ caminho: caminhoProtegidoDe(dia!.comprovanteUrl!) }),
    })
    return resposta.status
  }
  // Promise.all keeps the order of the input, so the statuses line up with rh, operacoes and
  // financeiro.
  expect(await Promise.all((['rh', 'operacoes', 'financeiro'] as const).map(pedirOPapel))).toEqual([200, 403, 403])
})

percurso(
  'corrigir, recusar e cancelar atestados muda o ponto; a CAT cobra até ter data',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    await admitirALia(banco, '2026-11-23')
    // The five days share the status 'Atestado' and differ by motivo, which goes into the detail
    // document alone. Each day has its own grupoId, so it can be corrected, cancelled or refused
    // without touching the others.
    const motivos = { 23: 'atestado', 24: 'atestado', 25: 'atestado', 26: 'acidente-trabalho', 27: 'folga' }
    for (const [dia, motivo] of Object.entries(motivos)) {
      const grupoId = `lia-${dia}`
      const fato = { funcionarioId: 'lia', postoId: 'adega', data: `2026-11-${dia}`, status: 'Atestado', grupoId }
      await banco.gravar(`${RAIZ}/ocorrencias/${grupoId}`, fato)
      await banco.gravar(`${RAIZ}/ocorrencias_detalhe/${grupoId}`, { ...fato, motivo })
    }
    const [ficha, rh] = await Promise.all([
      abrir('rh', '/app/funcionarios?ficha=lia&aba=frequencia'),
      abrir('rh', '/app/atestados'),
    ])
    // The day is inserted into the expression as it comes, so '2[3-7]' covers five days at once.
    // An empty situacao accepts whatever follows the colon.
    const oDia = (dia: string, situacao = '') =>
      ficha.getByRole('button', { name: new RegExp(`^${dia} de novembro de 2026, .*: ${situacao}`, 'i') })
    const faltas = oDia('2[3-7]', 'falta')
    // Waiting for a loaded day comes first: on a page still empty, the zero count below would pass
    // without proving anything.
    await expect(oDia('24', 'atestado')).toBeVisible()
    await expect(faltas).toHaveCount(0)

    // Dialogs stack here, so the last one is the one in front.
    const botao = (name: string) => rh.getByRole('dialog').last().getByRole('button', { name, exact: true }).click()
    const abrirODoDia = (dia: number) =>
      rh
        .getByRole('row')
        .filter({ hasText: 'Lia Prado' })
        .filter({ hasText: `${dia}/11/2026` })
        .click()
    await rh.getByPlaceholder('Nome, matrícula ou cargo…').fill('Lia Prado')
    await abrirODoDia(23)
    await botao('Corrigir')
    await rh.getByRole('dialog').last().getByLabel('CID', { exact: true }).fill('j111')
    await botao('Gravar')
    // Back to one dialog means the correction form has closed and the details beneath it remain.
    await expect(rh.getByRole('dialog')).toHaveCount(1)
    await expect(rh.getByRole('dialog')).toContainText('J11.1')
    // The wait for the popup starts before the click, or a window that opens quickly could be
    // missed.
    const [recibo] = await Promise.all([rh.waitForEvent('popup'), botao('Recibo de entrega')])
    await expect(recibo.locator('body')).toContainText('Recibo de entrega de atestado')
    // The receipt must not reveal the CID just recorded.
    await expect(recibo.locator('body')).not.toContainText('J11')
    await recibo.close()
    await botao('Fechar')

    // The same label opens the request for a reason and then confirms it, hence the two clicks.
    // Either action must turn the day into a falta on the ficha, which stays open in its own page
    // without being reloaded.
    for (const [dia, acao] of [
      [25, 'Cancelar atestado'],
      [24, 'Recusar'],
    ] as const) {
      await abrirODoDia(dia)
      await botao(acao)
      await rh.getByRole('textbox', { name: 'Motivo' }).fill('O papel é de outra pessoa')
      await botao(acao)
      await expect(oDia(`${dia}`, 'falta')).toBeVisible()
    }
    // The locator is evaluated again at each use: zero at the start, now the 24th and the 25th.
    await expect(faltas).toHaveCount(2)

    await ficha.getByRole('radio', { name: 'Ausências' }).click()
    // The work accident is on Thursday 26/11, so the deadline is Friday 27/11. A CAT dated 30/11
    // ends the demand but is still reported as late.
    await expect(ficha.getByText('a CAT não foi comunicada — o prazo era 27/11/2026.')).toBeVisible()
    await ficha.getByLabel('CAT emitida em').fill('30/11/2026')
    await expect(ficha.getByText('CAT emitida em 30/11/2026 — depois do prazo')).toBeVisible()
  },
)

percurso(
  'de quem só teve a escala zerada, a mesma doença diz-se, e corrige-se, na ficha',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    await admitirALia(banco, '2025-01-06')
    const periodo = { funcionarioId: 'lia', motivo: 'inss-doenca', trilha: [] }
    // The open period has a null fim, and its fimBusca holds a far date that sorts after real
    // ones; the closed period repeats its fim there.
    const [outubro, novembro] = [
      { inicio: '2026-10-05', fim: '2026-10-14', fimBusca: '2026-10-14' },
      { inicio: '2026-11-02', fim: null, fimBusca: '9999-12-31' },
    ]
    await banco.gravar(`${RAIZ}/escalas_zeradas/outubro`, { ...periodo, ...outubro })
    await banco.gravar(`${RAIZ}/escalas_zeradas/novembro`, { ...periodo, ...novembro })
    const rh = await abrir('rh', '/app/funcionarios?ficha=lia&aba=ausencias')
    await expect(
      rh.getByText('O afastamento desde 02/11/2026 é pela mesma doença do de 05/10/2026 a 14/10/2026?'),
    ).toBeVisible()
    await rh.getByRole('button', { name: 'É a mesma' }).click()
    await expect(rh.getByText('Mesma doença do afastamento anterior')).toBeVisible()
    await rh.getByRole('button', { name: 'Afinal é outra' }).click()
    await expect(rh.getByText('Outra doença que não a do afastamento anterior')).toBeVisible()
    // The second answer replaces the first, and it is stored as false rather than removed, so the
    // question counts as answered.
    expect(await banco.ler(`${RAIZ}/escalas_zeradas/novembro`)).toMatchObject({ mesmaDoenca: false })
  },
)
