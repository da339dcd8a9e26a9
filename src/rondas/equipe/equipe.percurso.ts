/*
 * Follows an alarm through two browsers at once: the central fires it, the supervisor's phone
 * shows and acknowledges it, and the bank records the reading. The central then opens that
 * person's trail and prints it.
 */
import { CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'

percurso.use({ agora: '2026-11-30 18:00' })

percurso(
  'a central dispara um alarme, a pessoa responde, e o trajeto dela sai no papel',
  async ({ abrir, servidor }) => {
    const { uid, nome } = QUEM_ENTRA.supervisor
    // The phone is on the expenses page before the alarm fires, so the alert has to appear outside
    // the team map.
    const celular = await abrir('supervisor', '/app/despesa-campo', CELULAR)
    const central = await abrir('operacoes', '/app/equipe-mapa')
    await central.getByText(/^Equipe \(/).click()
    await central.getByRole('button', { name: new RegExp(`^${nome}`) }).click()
    const painel = central.getByRole('region', { name: nome })
    await painel.getByRole('button', { name: 'Disparar alarme' }).click()
    await expect(central.getByText('Alarme disparado — repete a cada 1 min')).toBeVisible()

    const alarme = celular.getByRole('alertdialog', { name: 'ALARME DA CENTRAL' })
    await expect(alarme.getByText('entre em contato com a central IMEDIATAMENTE')).toBeVisible()
    await alarme.getByRole('button', { name: 'Entendi' }).tap()
    await expect(alarme).toBeHidden()
    const aviso = () => servidor.meios.banco.ler<{ lidoEm: string }>(`${RAIZ}/equipe_avisos/${uid}`)
    // Polled because the dialog may close before the reading reaches the bank.
    await expect.poll(async () => (await aviso())?.lidoEm).toBeTruthy()

    await painel.getByRole('button', { name: 'Ver o trajeto' }).click()
    await expect(painel.getByText(/ km em .* paradas$/)).toBeVisible()
    // The wait starts before the click and is awaited after it; otherwise the popup could open
    // with nobody listening.
    const janela = central.waitForEvent('popup')
    await painel.getByRole('button', { name: 'Imprimir' }).click()
    const papel = await janela
    await expect(papel.getByText(/^Parada 2 — ficou/)).toBeVisible()
    await expect(papel.getByRole('img', { name: 'Desenho do trajeto' })).toBeVisible()
  },
)
