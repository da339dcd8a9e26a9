/*
 * Walks through the field app as an employee and as a supervisor, then through the appearance
 * screen as an administrator, saving screenshots along the way. It compares no images; it stops if
 * a step cannot be carried out.
 */
import { assentar } from '@ferramentas/percursos/assentar'
import { navegar } from '@ferramentas/percursos/gestos'
import { CELULAR, percurso } from '@ferramentas/percursos/percurso'

/**
 * The user agent comes after the spread, so it replaces any that CELULAR brings.
 */
const TELEFONE = { ...CELULAR, userAgent: 'Mozilla/5.0 (Linux; Android 14) AppleWebKit/537.36 Chrome/140 Mobile' }
percurso('fotos', async ({ abrir }) => {
  // One limit covers the whole walk, with both people and the administrator.
  percurso.setTimeout(240_000)
  for (const quem of ['colaborador', 'supervisor'] as const) {
    const p = await abrir(quem, '/app/campo', TELEFONE)
    await assentar(p, 500)
    await p.screenshot({ path: `/tmp/c5/${quem}-campo.png` })
    const b = p.getByRole('button', { name: 'Trocar as cores do aplicativo' })
    await b.tap()
    await assentar(p, 300)
    await p.screenshot({ path: `/tmp/c5/${quem}-trocar.png` })
    await p
      .getByRole('dialog')
      .getByRole('button', { name: /Turno da Noite/ })
      .tap()
    await p.getByRole('button', { name: 'Pronto' }).tap()
    await assentar(p, 300)
    await p.screenshot({ path: `/tmp/c5/${quem}-noite.png` })
    // Visited after the theme was switched, so these pictures show the other screens in the night
    // colours.
    for (const t of ['mensagens', 'ponto-celular', 'tarefas', 'despesa-campo']) {
      await navegar(p, `/app/${t}`)
      await assentar(p, 300)
      await p.screenshot({ path: `/tmp/c5/${quem}-noite-${t}.png` })
    }
  }
  const a = await abrir('admin', '/app/aparencia-campo')
  await assentar(a, 300)
  await a.getByRole('button', { name: 'Atalaia' }).click()
  await assentar(a, 300)
  // The model was chosen before both resizes, so the wide and the narrow picture show the same
  // choice on the same page.
  await a.setViewportSize({ width: 1440, height: 1500 })
  await a.screenshot({ path: '/tmp/c5/admin.png' })
  await a.setViewportSize({ width: 360, height: 1500 })
  await assentar(a, 300)
  await a.screenshot({ path: '/tmp/c5/admin-360.png' })
})
