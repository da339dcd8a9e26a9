/*
 * Walks through the registration screens in a browser, in three independent journeys: importing
 * assets from a spreadsheet, creating a stock item with sizes, and registering a batch of
 * identical assets. Each one acts as the admin user and checks the messages on screen. Where the
 * screen is not enough, it reads or writes the server's database directly through
 * servidor.meios.banco. Steps within a journey build on the records left by the steps before, so
 * their order matters.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { qrDaEtiquetaDoItem } from '../saldos/codigos'

/**
 * Used as the uploaded picture in both the item journey and the radio journey.
 */
const FOTO = 'public/icones/icone-512.png'

/** Como o Excel brasileiro salva um CSV: em Windows-1252. */
const PLANILHA = `Equipamento;Marca;Nº de série;Posto
Câmera térmica;Flir;TT-9001;
Câmera térmica;Flir;TT 9001;
`

// The two rows differ only in how the serial is written, TT-9001 and TT 9001, and both name a type
// that needs an answer before anything can be registered.
percurso('a planilha de bens pergunta o que não conhece e recusa a série repetida', async ({ abrir, servidor }) => {
  const admin = await abrir('admin', '/app/importacao-bens')
  // The buffer is encoded as latin1 because the accented letters and the º used here have the same
  // bytes in Windows-1252. A UTF-8 buffer would no longer exercise the case described above.
  await admin
    .getByLabel('Planilha de bens')
    .setInputFiles({ name: 'bens.csv', mimeType: 'text/csv', buffer: Buffer.from(PLANILHA, 'latin1') })
  await expect(admin.getByText('Nenhuma linha pode ser cadastrada como está.')).toBeVisible()
  // One answer settles both rows, since they share the same unknown type name.
  await escolher(admin, 'Câmera térmica (2 linhas)', 'Câmera')
  // Only once the type is known does the repeat show. Of two rows one is left, hence "Cadastrar 1
  // bem" in the next step.
  await expect(admin.getByText('Série/IMEI repetido em outra linha desta mesma planilha.')).toBeVisible()
  await admin.getByRole('button', { name: 'Cadastrar 1 bem' }).click()
  await expect(admin.getByText('bem cadastrado', { exact: true })).toBeVisible()
  await admin.getByRole('button', { name: 'Imprimir as etiquetas' }).click()
  await expect(admin.getByRole('img', { name: /^Prévia da etiqueta PAT-/ })).toBeVisible()
  await admin.getByRole('button', { name: 'Imprimir', exact: true }).click()
  await expect(admin.getByText('Etiqueta pronta. Imprima em tamanho real (100%).')).toBeVisible()
  // The cast keeps the filter a three-part tuple; without it TypeScript would widen it to an array
  // of strings.
  const daPlanilha = { filtros: [['serie', '==', 'TT-9001'] as ['serie', '==', string]] }
  // Polling gives the print stamp time to reach the database. Matching against a one-element array
  // also proves that exactly one asset has this serial.
  await expect
    .poll(() => servidor.meios.banco.buscar(`${RAIZ}/ativos`, daPlanilha))
    .toMatchObject([{ categoria: 'Câmera', estado: 'disponivel', etiquetaImpressaEm: expect.any(String) }])
})

percurso('um item nasce com tamanhos e foto, e a etiqueta lida o abre no tamanho dela', async ({ abrir, servidor }) => {
  const admin = await abrir('admin', '/app/almoxarifado?aba=itens')
  await admin.getByRole('button', { name: 'Novo item' }).click()
  const janela = admin.getByRole('dialog')
  await janela.getByLabel('Nome', { exact: false }).first().fill('Japona de inverno')
  // The lower-case code is expected to clash with an item that is already registered, which the
  // message after the click confirms.
  await janela.getByLabel('Código', { exact: true }).fill('m001')
  await janela.getByLabel('Acrescentar tamanhos').fill('P, M, G')
  await janela.getByLabel('Escolher fotos').setInputFiles(FOTO)
  await expect(janela.getByRole('img', { name: 'Foto 1' })).toBeVisible()
  await janela.getByRole('button', { name: 'Cadastrar' }).click()
  await expect(janela.getByText(/^Este código já é do item/)).toBeVisible()
  // Com a janela aberta, um colega cadastra outro.
  await janela.getByLabel('Código', { exact: true }).fill('JAP-0')
  const doColega = {
    nome: 'Japona do colega',
    codigo: 'JAP-0',
    categoria: 'outros',
    natureza: 'consumo',
    unidade: 'un',
  }
  // Written straight to the database, as another user's save would arrive. The warning must then
  // appear in the open dialog without a new click on "Cadastrar", so the check has to follow the
  // current list of items.
  await servidor.meios.banco.gravar(`${RAIZ}/almox_itens/do-colega`, { ...doColega, ativo: true })
  await expect(janela.getByText('Este código já é do item "Japona do colega".')).toBeVisible()
  // A free code at last, which lets the save go through and later serves to find the record.
  await janela.getByLabel('Código', { exact: true }).fill('JAP-1')
  await janela.getByRole('button', { name: 'Cadastrar' }).click()
  await expect(admin.getByText('Item cadastrado.')).toBeVisible()

  const peloCodigo = { filtros: [['codigo', '==', 'JAP-1'] as ['codigo', '==', string]] }
  const [item] = await servidor.meios.banco.buscar<{ id: string }>(`${RAIZ}/almox_itens`, peloCodigo)
  // The label's code carries both the item id and the size M, and the card opened by Enter must
  // show "Tam. M".
  await admin.getByLabel('Ler um código').fill(qrDaEtiquetaDoItem(item!.id, 'M'))
  await admin.keyboard.press('Enter')
  const cartao = admin.getByRole('dialog', { name: 'Japona de inverno' })
  await expect(cartao.getByText('JAP-1 · Outros · Tam. M')).toBeVisible()
})

// The batch uses three units but only two serials, so one radio ends without a serial.
percurso('três rádios entram com série, foto e etiquetas', async ({ abrir, servidor }) => {
  const admin = await abrir('admin', '/app/equipamentos')
  await admin.getByRole('button', { name: 'Cadastrar bem' }).click()
  const janela = admin.getByRole('dialog', { name: 'Cadastrar bem' })
  await janela.getByRole('combobox', { name: 'Tipo' }).fill('Rádio')
  await admin.getByRole('option', { name: 'Rádio HT' }).click()
  await janela.getByLabel('Quantos iguais').fill('3')
  // The third line repeats the first in another spelling, HT-901 and ht901, so the first attempt
  // to save must be refused.
  await janela.getByLabel('Séries, uma por linha').fill('HT-901\nHT-902\nht901')
  await janela.getByLabel('Escolher fotos').setInputFiles(FOTO)
  await janela.getByRole('button', { name: 'Recortar a foto 1' }).click()
  const recorte = admin.getByRole('dialog', { name: 'Recortar a foto' })
  await recorte.getByRole('button', { name: 'Girar' }).click()
  await recorte.getByRole('button', { name: 'Usar este recorte' }).click()
  // The crop dialog has to be gone before the click on "Cadastrar" in the dialog beneath it.
  await expect(recorte).toBeHidden()
  await janela.getByRole('button', { name: 'Cadastrar', exact: true }).click()
  await expect(janela.getByText('A série ht901 está repetida no lote.')).toBeVisible()
  await janela.getByLabel('Séries, uma por linha').fill('HT-901\nHT-902')
  await janela.getByRole('button', { name: 'Cadastrar', exact: true }).click()
  await expect(admin.getByText(/^3 bens cadastrados, a partir de PAT-/)).toBeVisible()
  await expect(admin.getByRole('img', { name: /^Prévia da etiqueta PAT-/ })).toBeVisible()
  const anexos = await servidor.meios.banco.buscar(`${RAIZ}/patrimonio_anexos`, {
    filtros: [['compartilhado', '==', true]],
  })
  // One photo for three radios must leave three shared attachment records, one per asset. The
  // query runs once, without polling, after the success message is on screen.
  expect(anexos).toHaveLength(3)

  // Quem salva está no fim do formulário, e a pergunta aparece no meio dele.
  await admin.getByRole('dialog').getByRole('button', { name: 'Cancelar' }).click()
  await admin.getByRole('button', { name: 'Cadastrar bem' }).click()
  await janela.getByRole('combobox', { name: 'Tipo' }).fill('Rádio HT')
  // Matches the HT-901 saved above despite the space and the lower case, so this part depends on
  // the batch having been registered.
  await janela.getByLabel('Número de série').fill('ht 901')
  // Scrolling to the attachment button first moves the view away from the question. Without it,
  // toBeInViewport could pass even if the form never scrolled back.
  await janela.getByRole('button', { name: 'Juntar nota, manual ou laudo' }).scrollIntoViewIfNeeded()
  await janela.getByRole('button', { name: 'Cadastrar', exact: true }).click()
  await expect(janela.getByText(/^Já existe com a mesma série/)).toBeInViewport()
})
