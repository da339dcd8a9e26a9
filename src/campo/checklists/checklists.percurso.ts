/*
 * Walks one checklist through its whole life in real browser pages: the office creates it and
 * prints its QR, the guard fills it in offline, the correction is assigned and resolved, and the
 * client reads the report with a code sent by e-mail. Each stage feeds the next, so the order
 * matters: the printed QR becomes the camera image, the execution stored after reconnecting gives
 * the photo and the name to search for, and the e-mails give the link and the code. The office and
 * phone pages stay open side by side, and the database is read directly where the screen cannot
 * prove the result.
 */
import { cameraComImagem } from '@ferramentas/percursos/cameraFalsa'
import { percursoComCorreio } from '@ferramentas/percursos/correio'
import { cortarRede, escolher, riscar } from '@ferramentas/percursos/gestos'
import { ABRE_SEM_REDE, CELULAR, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { ExecucaoChecklist } from './checklistMotor'

const percurso = percursoComCorreio.extend({
  variaveis: async ({ smtp }, usar) => usar({ ...smtp.variaveis, ENDERECO_PUBLICO: 'https://sistema.example' }),
})
percurso.describe.configure({ timeout: 240_000 })

const MODELO = 'Ronda do percurso'
const CRITICO = 'Portão da garagem'
const ZELADOR = 'zelador@condominio.example'
const FOTO = {
  name: 'foto.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  ),
}

/**
 * The exact match matters for names given as text: without it, "Assinar" would also find any
 * longer name containing it.
 */
const botao = (pagina: Page, name: string | RegExp) => pagina.getByRole('button', { name, exact: true })

percurso(
  'da placa impressa ao relatório do cliente: o guarda confere sem sinal, corrige, e o cliente lê',
  async ({ abrir, servidor, smtp, browser }) => {
    const { banco, arquivos } = servidor.meios
    const { funcionarioId, uid } = QUEM_ENTRA.colaborador
    // The guard's active assignment decides the post. The checklist is created for that same post,
    // which ties it to the person who opens the phone page later.
    const [lotacao] = await banco.buscar<Lotacao>(`${RAIZ}/escalas`, {
      filtros: [
        ['funcionarioId', '==', funcionarioId],
        ['status', '==', 'Ativo'],
      ],
    })
    const posto = (await banco.ler<Posto>(`${RAIZ}/postos/${lotacao!.postoId}`))!

    // A central faz o checklist de uma lista pronta e imprime a placa dele.
    const central = await abrir('operacoes', '/app/tarefas?aba=modelos')
    await botao(central, 'Novo checklist').click()
    await escolher(central, 'Partir de um modelo pronto', 'Portaria e controle de acesso')
    const editor = central.getByRole('dialog')
    await editor.getByRole('textbox', { name: 'Nome', exact: true }).fill(MODELO)
    // The ready-made items go out one by one until none is left. The list shrinks at each click,
    // so the first remaining button is looked up again every time.
    while (await editor.getByRole('button', { name: /^Tirar: / }).count())
      await editor
        .getByRole('button', { name: /^Tirar: / })
        .first()
        .click()
    await botao(central, 'Colar uma lista').click()
    // The leading "!" is not part of the item's name: the phone shows this item as "Portão da
    // garagem" alone. As the first line pasted, it is also the first answer read from the database
    // further on.
    await central.getByLabel('Um item por linha').fill(`!${CRITICO}\nLuzes do pátio`)
    await botao(central, 'Acrescentar').click()
    await escolher(central, 'Posto', posto.nome)
    await editor.getByText('Quem preenche assina no fim').click()
    await editor.getByText('Ler o QR do local antes de começar').click()
    await botao(central, 'Salvar modelo').click()
    await expect(central.getByText('Modelo salvo.')).toBeVisible()
    const linha = central.getByRole('row').filter({ hasText: MODELO })
    await linha.getByRole('button', { name: 'Editar' }).click()
    // The wait for the popup starts together with the click; started afterwards, it could miss a
    // window that had already opened.
    const [placa] = await Promise.all([central.waitForEvent('popup'), botao(central, 'Imprimir a placa do QR').click()])
    const qr = (await placa.getByAltText('QR do local').getAttribute('src'))!
    await placa.close()
    await central.getByRole('dialog').getByRole('button', { name: 'Fechar' }).click()

    // O guarda preenche sem sinal.
    const camera = await cameraComImagem(browser, qr)
    const celular = await abrir('colaborador', '/app/tarefas', { ...CELULAR, ...ABRE_SEM_REDE, chromium: [camera] })
    // The checklist has to be on the screen before the network goes, because from here on the
    // phone works with what it has already loaded.
    await botao(celular, `Começar ${MODELO}`).waitFor()
    await cortarRede(celular)
    await botao(celular, `Começar ${MODELO}`).click()
    await botao(celular, 'Ler o QR da placa').click()
    await expect(celular.getByText('Local confirmado. Pode começar.')).toBeVisible()
    const critico = celular.getByRole('group', { name: CRITICO })
    await critico.getByRole('button', { name: 'Com problema' }).click()
    await botao(celular, `Tire a foto: ${CRITICO}`).click()
    await botao(celular, 'Tirar a foto').click()
    await botao(celular, 'Usar 1 foto').click()
    await botao(celular, `Abrir a foto 1 de ${CRITICO}`).click()
    await botao(celular, 'Riscar o problema').click()
    await riscar(celular.getByLabel('Foto para riscar'))
    await botao(celular, 'Pronto').click()
    await celular.getByLabel(`Observação de ${CRITICO}`).fill('Travei com a corrente')
    await celular.getByRole('group', { name: 'Luzes do pátio' }).getByRole('button', { name: 'Em ordem' }).click()
    await botao(celular, 'Assinar').click()
    await riscar(celular.getByLabel('Quadro para assinar'))
    // The button that opened the signing board has the same name, so the search is confined to the
    // dialog.
    await celular.getByRole('dialog').getByRole('button', { name: 'Assinar', exact: true }).click()
    await botao(celular, 'Enviar o checklist').click()
    await expect(celular.getByText('Checklist concluído')).toBeVisible()
    // The reload comes while the phone is still offline: the finished checklist has to survive it
    // and be sent only when the network returns.
    await celular.reload()
    await celular.context().setOffline(false)

    const feitos = () =>
      banco.buscar<ExecucaoChecklist>(`${RAIZ}/checklists_execucoes`, { filtros: [['checklistNome', '==', MODELO]] })
    // Sending takes its time after reconnecting, hence the repeated reading. Comparing with a list
    // of one also fails if the same checklist arrives twice.
    await expect
      .poll(async () => (await feitos()).map(({ qrConferencia }) => qrConferencia), { timeout: 60_000 })
      .toEqual(['conferido'])
    const [execucao] = await feitos()
    const [foto] = execucao!.respostas[0]!.fotos
    // The photo may arrive after the execution. A failed read becomes null, which does not match,
    // so the poll tries again until the file is there under the guard's uid.
    await expect.poll(() => arquivos.ler(foto!).catch(() => null), { timeout: 30_000 }).toMatchObject({ porUid: uid })

    // As da demonstração, que mudam com o dia, poriam esta atrás de "Mostrar mais".
    const asOutras = await banco.buscar(`${RAIZ}/checklists_acoes`, { filtros: [['responsavelUid', '==', uid]] })
    for (const { id } of asOutras) await banco.apagar(`${RAIZ}/checklists_acoes/${id}`)
    // A correção vai para ele, com prazo.
    await central.getByRole('radio', { name: 'Correções' }).click()
    await central.getByLabel('Buscar item, checklist, local ou pessoa…').fill(CRITICO)
    await central.getByRole('button', { name: new RegExp(CRITICO) }).click()
    await central.getByRole('combobox', { name: 'Quem resolve' }).fill(execucao!.funcionarioNome)
    await central
      .getByRole('option', { name: new RegExp(execucao!.funcionarioNome) })
      .first()
      .click()
    // A date this far off keeps the correction from counting as late, so its card reads "até
    // 31/12", the text searched for next.
    await central.getByLabel('Prazo').fill('31/12/2099')
    await botao(central, 'Salvar responsável e prazo').click()
    await expect(central.getByText('Responsável e prazo salvos.')).toBeVisible()
    await central.getByRole('dialog').getByRole('button', { name: 'Fechar' }).click()
    // The locator is resolved again at each use, so it also serves to reopen the card after the
    // dialog closes.
    const correcao = celular.getByRole('button', { name: new RegExp(`${CRITICO}.*até 31/12`) })
    await correcao.click()
    await celular.getByLabel('Foto da correção').setInputFiles(FOTO)
    await celular.getByAltText('Foto 1 da correção').waitFor()
    // Quem não teve sinal para a resolver encontra a foto quando volta.
    await celular.getByRole('dialog').getByRole('button', { name: 'Fechar' }).click()
    await correcao.click()
    await celular.getByAltText('Foto 1 da correção').waitFor()
    await botao(celular, 'Marcar como resolvido').click()
    await expect(celular.getByText('Ponto resolvido — o relatório do cliente já mostra a correção.')).toBeVisible()

    // E a foto dela sai no papel.
    await central.getByRole('radio', { name: 'Feitos' }).click()
    await central.getByLabel('Buscar checklist, pessoa, local ou item…').fill(MODELO)
    await central.getByText(MODELO).first().click()
    const [papel] = await Promise.all([central.waitForEvent('popup'), botao(central, 'Imprimir').click()])
    await expect(papel.getByAltText('Depois da correção')).toBeVisible()
    await papel.close()

    // O cliente o abre pelo link, com o código do e-mail.
    await banco.mesclar(`${RAIZ}/contatos_dos_clientes/${posto.clienteId}`, { podemAbrirRelatorios: [ZELADOR] })
    await botao(central, 'Enviar ao cliente').click()
    await expect(central.getByText(/^Relatório enviado a /)).toBeVisible()
    // Letters without a link add nothing to the list, and the first path found is used. Only the
    // path is taken, so the page opens on the test server and not at the public address set above.
    const [link] = smtp.cartas.flatMap(({ texto }) => /\/relatorio-do-checklist\/\w+/.exec(texto) ?? [])
    const cliente = await abrir('ninguem', link!, CELULAR)
    await cliente.getByLabel('Seu e-mail').fill(ZELADOR)
    await botao(cliente, 'Receber o código').click()
    await cliente.getByLabel('Código recebido').waitFor()
    // Gives undefined until a letter to this address arrives, which is what the poll below waits
    // on.
    const carta = () => smtp.cartas.find(({ para }) => para.includes(ZELADOR))
    await expect.poll(carta).toBeDefined()
    // The word boundaries accept only a run of exactly six digits, not a piece of a longer number.
    await cliente.getByLabel('Código recebido').fill(/\b\d{6}\b/.exec(carta()!.texto)![0])
    await botao(cliente, 'Abrir o relatório').click()
    await expect(cliente.getByRole('heading', { name: MODELO })).toBeVisible()
    await expect(cliente.getByAltText('Depois da correção')).toBeVisible()
  },
)
