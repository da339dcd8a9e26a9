/*
 * Walks through the life of a clock in real browser pages: pairing, deactivation, blocking, low
 * battery, silence and change of appearance. The usual shape is two pages open together, the
 * central signed in as "operacoes" and a tablet opened as "ninguem" and then paired; an action on
 * one is checked by what appears on the other. Where a journey needs past data or a server
 * routine, it writes to the database or runs the routine directly through servidor.meios.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { criarRelogio, digitarPareamento, parearComo } from './paraPercursos'
import { idDasFalhas, indiceDaHora, MS_POR_HORA } from './telemetria/falhas'

/**
 * Without exact, the name matches any part of the label, ignoring case: "Desativar" would also
 * find "Desativar o relógio", and "Bloquear" would find "Desbloquear".
 */
const botao = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true })
const titulo = (pagina: Page, name: string) => pagina.getByRole('heading', { name })

percurso('um relógio novo se pareia, é desativado e só volta com outro pareamento', async ({ abrir }) => {
  const central = await abrir('operacoes', '/app/dispositivos')
  const { deviceId, codigo } = await criarRelogio(central, 'Relógio do Estacionamento', 'Shopping Baía Azul S.A.')

  const tablet = await abrir('ninguem', '/parear')
  // The wrong code goes first, on the same page, so the journey also proves that a refused attempt
  // does not prevent the right one from pairing.
  await digitarPareamento(tablet, { deviceId, codigo: 'errado' })
  await expect(tablet.getByRole('alert').filter({ hasText: 'O ID ou o código não confere' })).toBeVisible()
  await digitarPareamento(tablet, { deviceId, codigo })
  await expect(tablet).toHaveURL('/relogio')

  // The first button asks, the second, in the confirmation, deactivates.
  await botao(central, 'Desativar').click()
  await botao(central, 'Desativar o relógio').click()
  await expect(titulo(tablet, 'Aparelho desconectado')).toBeVisible()
  await botao(central, 'Reativar').click()
  // The return of "Desativar" shows that the reactivation took effect; reloading the tablet before
  // that could test the clock while still inactive.
  await expect(botao(central, 'Desativar')).toBeVisible()
  await tablet.reload()
  // Reactivating does not reconnect the tablet by itself: even after a reload it has to be paired
  // again, and the same ID and code still serve.
  await botao(tablet, 'Parear este aparelho').click()
  await expect(tablet.getByText('Informe o ID e o código do novo local.')).toBeVisible()
  await digitarPareamento(tablet, { deviceId, codigo })
  await expect(tablet).toHaveURL('/relogio')
})

percurso('a central bloqueia o tablet, e a bateria no fim faz soar o alarme', async ({ abrir, servidor }) => {
  const { banco, rotinas } = servidor.meios
  // Starts without a record for this device, so the row read later reflects the tablet opened
  // here.
  await banco.apagar(`${RAIZ}/aparelhos/aparelho-dispositivo-01`)
  const tablet = await abrir('ninguem', '/login')
  // An init script runs only on navigations made after it is added. The page is already open at
  // /login, which is why the goto to /parear below is needed for the fake battery to exist.
  await tablet.addInitScript(() => {
    // Level goes from 0 to 1, so 0.04 is the 4% expected in the central and in the alarm. Being an
    // EventTarget, the object also accepts listeners, as a real battery does.
    const bateria = Object.assign(new EventTarget(), { level: 0.04, charging: false })
    Object.defineProperty(navigator, 'getBattery', { value: async () => bateria })
  })
  await tablet.goto('/parear')
  await parearComo(tablet, servidor, 'dispositivo-01')

  const central = await abrir('operacoes', '/app/aparelhos')
  const linha = central.getByRole('row', { name: 'Relógio da Portaria (relógio)' })
  await expect(linha).toContainText(/Conectado.*4%/)
  await linha.click()
  await botao(central, 'Bloquear').click()
  await expect(titulo(tablet, 'Aparelho bloqueado')).toBeVisible()
  await botao(central, 'Desbloquear').click()
  await expect(titulo(tablet, 'Aparelho bloqueado')).toBeHidden()

  // Running the routine here makes the alarm come at a known moment, after the block screen has
  // gone and can no longer cover it.
  await rotinas.rodar('bateriaDosAparelhos', 'demonstracao')
  await expect(titulo(tablet, 'Bateria em 4%')).toBeVisible()
  await botao(tablet, 'Entendi').click()
  await expect(titulo(tablet, 'Bateria em 4%')).toBeHidden()

  await tablet.close()
  await expect(linha).toContainText('Fechou o navegador')
})

percurso.describe('num dia de trabalho', () => {
  // Num feriado, ninguém estranha o silêncio de um relógio.
  percurso.use({ agora: '2026-11-30 18:00' })
  percurso('a central vê a parada de um relógio calado, com as falhas que ele contou', async ({ abrir, servidor }) => {
    const { banco, rotinas } = servidor.meios
    const horasAtras = (horas: number) => servidor.agora() - horas * MS_POR_HORA
    const dispositivoId = 'guarita'
    await banco.gravar(`${RAIZ}/dispositivos/${dispositivoId}`, { nome: 'Relógio da Guarita', clienteId: 'cliente-03' })
    // Gives the clock a habit: for each of the last three weeks, punches 2 and 3 hours before the
    // present time of day. Week 1 gives 168 + 2 = 170 and 171 hours ago, week 2 gives 338 and 339,
    // week 3 gives 506 and 507. With the time set to 18:00, these fall at about 16:00 and 15:00 on
    // the same weekday.
    const costume = [1, 2, 3].flatMap(semana => [2, 3].map(hora => semana * 7 * 24 + hora))
    // The extra 6 is today's only punch, around noon. The clock is therefore heard today but
    // misses the hours in which it usually has punches.
    for (const horas of [...costume, 6]) {
      const data = new Date(horasAtras(horas)).toISOString()
      await banco.gravar(`${RAIZ}/pontos/guarita-${horas}`, {
        funcionarioId: 'pessoa-060',
        tipo: 'Entrada',
        dispositivoId,
        data,
      })
    }
    // Two hours ago lies after the last punch, inside the silence, so these failures belong to the
    // stoppage. The counts 1 and 3 are the ones the sentence checked at the end must show.
    const horaIndice = indiceDaHora(horasAtras(2))
    const contagem = { camera: 1, reconhecimento: 3 }
    await banco.gravar(`${RAIZ}/relogios_falhas/${idDasFalhas(dispositivoId, horaIndice)}`, {
      dispositivoId,
      horaIndice,
      contagem,
    })
    await parearComo(await abrir('ninguem', '/parear'), servidor, dispositivoId)

    const central = await abrir('operacoes', '/app/dispositivos')
    // Each attempt runs the routine again and then looks at the row. The short inner timeout makes
    // a miss fail quickly, so the next attempt can recompute the health instead of waiting on an
    // old result.
    await expect(async () => {
      await rotinas.rodar('saudeDosRelogios', 'demonstracao')
      await expect(central.getByRole('row', { name: 'Relógio da Guarita' })).toContainText('calado desde', {
        timeout: 2_000,
      })
    }).toPass()
    await central.getByRole('radio', { name: 'Situação' }).click()
    await central.getByText('Histórico de paradas').click()
    const parada = central.getByRole('listitem').filter({ hasText: 'Relógio da Guarita · Shopping Baía Azul' })
    await expect(parada).toContainText('ainda parado')
    await expect(parada).toContainText('O relógio registrou 3 tentativas sem reconhecer o rosto, 1 falha da câmera.')
    await expect(parada).toContainText('O e-mail não saiu: não configurado.')
  })
})

percurso('a aparência salva muda o tablet na hora; apagada, ele volta ao Original', async ({ abrir, servidor }) => {
  const tablet = await abrir('ninguem', '/parear')
  await parearComo(tablet, servidor, 'dispositivo-01')
  const central = await abrir('operacoes', '/app/dispositivos')
  await central.getByRole('radio', { name: 'Aparência' }).click()
  await botao(central, 'Novo modelo').click()
  await central.getByLabel('Nome do modelo').fill('Festa')
  await central.getByLabel('Boas-vindas').fill('Boas festas a todos!')
  await central.getByLabel('Saída — à noite').fill('Ceia')
  // The text was typed only for the night exit, so it is looked for in the night preview.
  await expect(central.getByRole('figure', { name: 'Como fica à noite' })).toContainText('Ceia')
  await central.getByRole('radio', { name: 'Foto' }).click()
  // A screenshot of the tablet serves as a valid PNG, with no image file to keep beside the test.
  await central
    .getByLabel('Enviar uma foto')
    .setInputFiles({ name: 'fundo.png', mimeType: 'image/png', buffer: await tablet.screenshot() })
  // Waits for the upload to finish, so that the model is saved with its photo.
  await expect(central.getByText('Foto de fundo enviada')).toBeVisible()
  await botao(central, 'Salvar aparência').click()

  // The wait is set up before the choice that causes the request and awaited only afterwards. Set
  // up later, it could miss a fast response; awaited here, it would block, as nothing has asked
  // for the photo yet.
  const foto = tablet.waitForResponse(/relogio_aparencia/)
  await escolher(central, 'Relógio da Portaria', 'Festa')
  await expect(tablet.getByText('Boas festas a todos!')).toBeVisible()
  expect((await foto).ok()).toBe(true)

  await botao(central, 'Apagar').click()
  await expect(central.getByText('1 relógio usa este modelo e volta ao padrão da empresa.')).toBeVisible()
  // Confirming removes the model only from the draft being edited; the tablet is checked after
  // "Salvar aparência", which makes the removal count.
  await botao(central, 'Apagar o modelo').click()
  await botao(central, 'Salvar aparência').click()
  await expect(tablet.getByText('Boas festas a todos!')).toBeHidden()
})
