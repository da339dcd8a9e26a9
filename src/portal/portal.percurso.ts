/*
 * Walks through the portal in a real browser, from the person's phone and from the HR desk,
 * against one shared server. The scenarios answer published documents, follow a request about a
 * missing punch until it is resolved, refuse a shift, and open the schedule of someone whose
 * record is deleted. Each prepares its own data directly in the database first or while the page
 * is open, then acts through the interface and checks what the other side, the screen or the
 * database shows.
 */
import { navegar } from '@ferramentas/percursos/gestos'
import { CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import type { DocumentoPublicado } from '@/comunicacao/publicados/publicado'
import { diaNoFuso } from '@/data/calendario/fuso'
import { fotoDeExemplo } from '@/data/demonstracao/foto'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { escutar } from '@/data/ui/avisos/paraPercursos'
import type { Turno } from '@/escalas/tipos'
import type { Contracheque } from '@/folha/contracheques/contracheque'
import type { Ponto } from '@/ponto/tipos'

const { uid, funcionarioId } = QUEM_ENTRA.portal
/**
 * Restricts a query to the demonstration person's own documents. The cast keeps each filter a
 * three-part tuple, which TypeScript would otherwise widen to an array of strings.
 */
const dela = { filtros: [['funcionarioId', '==', funcionarioId]] as [string, '==', string][] }

// The clock stands on the 30th, past the first days in which the clock screen opens on the
// previous month, so it opens on November and the 18th is in view.
percurso.use({ agora: '2026-11-30 18:00' })

/** O botão que se apertou já não está lá: o Tab seguinte parte do título da tela, e não do alto da página. */
const noTitulo = (pagina: Page) => expect(pagina.getByRole('heading', { level: 1 })).toBeFocused()

percurso(
  'a pessoa concorda uma vez e responde aos seus papéis; ao que mudou enquanto ela o lia, não',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    // Without a stored agreement the portal has to ask for it, and the 'Concordo' pressed on the
    // payslip below is that one.
    await banco.apagar(`${RAIZ}/contracheques_adesao/${uid}`)
    const contracheques = await banco.buscar<Contracheque>(`${RAIZ}/contracheques`, dela)
    const contracheque = contracheques.find(({ ciencia }) => !ciencia)
    const publicados = await banco.buscar<DocumentoPublicado>(`${RAIZ}/documentos_publicados`, dela)
    const [espelho, outro] = publicados.filter(({ tipo }) => tipo === 'espelho')
    // Both mirrors go back to unanswered: the first is for the answer with a reservation, the
    // second for the document that changes while open.
    for (const { id } of [espelho!, outro!])
      await banco.atualizar(`${RAIZ}/documentos_publicados/${id}`, { ciencia: null })

    const celular = await abrir('portal', `/portal/demonstracao/documentos/${contracheque!.id}`, CELULAR)
    await celular.getByRole('button', { name: 'Concordo', exact: true }).click()
    // Listening starts before the button is pressed, so a message announced right after the click
    // is not missed.
    const ditas = await escutar(celular)
    await celular.getByRole('button', { name: 'Recebi e conferi' }).click()
    await expect.poll(ditas).toContainEqual(expect.stringContaining('Você confirmou. Hoje, '))
    await noTitulo(celular)

    await navegar(celular, `/portal/demonstracao/documentos/${espelho!.id}`)
    await celular.getByRole('button', { name: 'Concordo com ressalva' }).click()
    await celular.getByLabel('O que não está certo?').fill('No dia 12 saí às 15h.')
    await celular.getByRole('button', { name: 'Enviar: concordo com ressalva' }).click()
    await expect.poll(ditas).toContainEqual(expect.stringContaining('A sua resposta'))
    await noTitulo(celular)

    await navegar(celular, `/portal/demonstracao/documentos/${outro!.id}`)
    // Waiting for the button ensures the old text is already on screen. Were the document changed
    // earlier, the phone would simply load the new one and have nothing to refuse. The exact name
    // matters, as 'Concordo com ressalva' also contains 'Concordo'.
    await celular.getByRole('button', { name: 'Concordo', exact: true }).waitFor()
    // The extra attribute changes nothing visible but marks the new text, so the iframe check
    // below can prove that the phone shows the replacement after the refusal.
    const html = outro!.html.replace('<body', '<body data-novo')
    await banco.atualizar(`${RAIZ}/documentos_publicados/${outro!.id}`, { html, hash: 'outro papel' })
    await celular.getByRole('button', { name: 'Concordo', exact: true }).click()
    await expect(celular.getByText('Este papel mudou enquanto você o lia.')).toBeVisible()
    await expect(celular.locator('iframe')).toHaveAttribute('srcdoc', /data-novo/)

    // The reservation written on the phone has to reach HR, on the page for the mirror's own
    // month.
    const rh = await abrir('rh', `/app/espelho-ponto?mes=${espelho!.referencia}`)
    await rh.getByText('No Portal do Colaborador').click()
    await expect(rh.getByText('No dia 12 saí às 15h.')).toBeVisible()
  },
)

percurso(
  'do dia em que faltou a batida ao pedido resolvido, a pessoa e o RH leem a mesma história',
  async ({ abrir, servidor }) => {
    const { banco, gatilhos } = servidor.meios
    const batidas = await banco.buscar<Ponto>(`${RAIZ}/pontos`, dela)
    // A punch is stored as an instant, so its day is worked out in the local time zone before
    // comparing.
    const doDia = batidas.filter(({ data }) => diaNoFuso(data) === '2026-11-18')
    for (const { id } of doDia) await banco.apagar(`${RAIZ}/pontos/${id}`)
    // The deletions set off work in the background; it has to finish before the phone opens the
    // page.
    await gatilhos.esperar()

    const celular = await abrir('portal', '/portal/demonstracao/ponto', CELULAR)
    const dia = celular.getByRole('listitem').filter({ hasText: '18' }).first()
    await dia.getByRole('button', { name: 'Contar o que houve' }).click()
    // The day travels in the address from the clock screen, so the person does not choose it
    // again.
    await expect(celular.getByLabel('Dia')).toHaveValue('2026-11-18')
    await celular.getByLabel('Horários').fill('6h')
    const foto = { name: 'relogio.png', mimeType: 'image/png', buffer: Buffer.from(fotoDeExemplo('relógio')) }
    await celular.getByLabel('Foto ou documento', { exact: true }).setInputFiles(foto)
    // The file went in as png and is listed as jpg; the HR steps below look for it under this
    // second name.
    await expect(celular.getByText('relogio.jpg')).toBeVisible()
    await celular.getByRole('button', { name: 'Enviar', exact: true }).click()
    await celular.getByRole('button', { name: 'Acompanhar' }).click()
    // Six digits, a hyphen, then capitals or digits. The number taken from the phone leads HR to
    // this very request and not to another one in the list.
    const numero = /\d{6}-[A-Z\d]+/.exec(await celular.getByText('Número do pedido').innerText())![0]

    const rh = await abrir('rh', `/app/portal-pedidos?busca=${numero}`)
    await rh.getByRole('row').filter({ hasText: numero }).click()
    const painel = rh.getByRole('dialog')
    await painel.getByRole('button', { name: 'relogio.jpg' }).click()
    await expect(rh.getByRole('img', { name: 'relogio.jpg' })).toBeVisible()
    await rh.getByRole('dialog', { name: 'relogio.jpg' }).getByRole('button', { name: 'Fechar' }).click()
    // The option and the button that sends it share a name, so the role tells them apart.
    await painel.getByRole('radio', { name: 'Pedir o que falta' }).click()
    await painel.getByLabel('O que falta').fill('A que horas você saiu?')
    await painel.getByRole('button', { name: 'Pedir o que falta' }).click()
    await expect(painel.getByText('Parado: espera a pessoa')).toBeVisible()

    // The phone is reloaded before looking for HR's question, whereas the HR panel stays open
    // throughout and must show the person's reply by itself.
    await celular.reload()
    await expect(celular.getByLabel('A sua resposta')).toHaveAccessibleDescription('A que horas você saiu?')
    await celular.getByLabel('A sua resposta').fill('Às 14h20.')
    const ditas = await escutar(celular)
    await celular.getByRole('button', { name: 'Responder', exact: true }).click()
    await expect.poll(ditas).toContain('Recebido pela empresa')
    await noTitulo(celular)
    await expect(painel.getByText('Às 14h20.')).toBeVisible()
    // The loose label can match more than one field, so the last one is taken.
    await painel.getByLabel('Resposta', { exact: false }).last().fill('Lançamos as duas batidas.')
    await painel.getByRole('button', { name: 'Responder', exact: true }).click()
    await expect(painel.getByText('Lançamos as duas batidas.')).toBeVisible()

    await celular.reload()
    // Given a list, the check demands as many items as texts, in this order, so a missing,
    // repeated or swapped step fails.
    await expect(celular.getByRole('list', { name: 'Andamento do pedido' }).getByRole('listitem')).toContainText([
      'Você pediu',
      'A empresa recebeu',
      'A empresa pediu mais',
      'Você respondeu',
      'Respondido',
    ])
  },
)

percurso('quem é chamado a um turno diz que não vem, e a vaga dele volta à operação', async ({ abrir, servidor }) => {
  const pessoa = await abrir('colaborador', '/app/minha-escala', CELULAR)
  const turno = pessoa.getByRole('listitem').filter({ hasText: 'Confirmar presença' }).first()
  await turno.getByRole('button', { name: 'Não vou poder ir' }).click()
  // The same words appear on the shift and in the dialog: the first press opens the question, this
  // one confirms it.
  await pessoa.getByRole('dialog').getByRole('button', { name: 'Não vou poder ir' }).click()
  await expect(pessoa.getByText('Você avisou que não vem')).toBeVisible()
  // A tela mostra a recusa antes de ela chegar ao servidor.
  const recusados = async () =>
    (await servidor.meios.banco.buscar<Turno>(`${RAIZ}/turnos`, dela)).filter(({ estado }) => estado === 'recusado')
  // Polls until exactly one shift is refused, which also proves that the refusal did not touch the
  // person's other shifts.
  await expect.poll(recusados).toHaveLength(1)
})

percurso('quem já não tem ficha lê por que não há escala, em vez de esperar por ela', async ({ abrir, servidor }) => {
  const pessoa = await abrir('colaborador', '/app/minha-escala', CELULAR)
  // The schedule must be showing before the record goes, so the message has to appear on a page
  // already open, with no reload.
  await expect(pessoa.getByText('Turnos para você responder')).toBeVisible()
  await servidor.meios.banco.apagar(`${RAIZ}/funcionarios/${funcionarioId}`)
  await expect(pessoa.getByText('A sua ficha de colaborador não existe mais')).toBeVisible()
})
