/*
 * Opens a series of creation windows in a browser, types in each and tries its ways out, checking
 * that the text survives when the person stays and that the window goes when they leave. It ends
 * on the schedule, where a confirmation with nothing typed simply goes away on the browser's back.
 */
import { navegar } from '@ferramentas/percursos/gestos'
import { percurso } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'

const JANELAS = [
  ['/app/empresas', 'Nova empresa'],
  ['/app/clientes', 'Novo cliente'],
  ['/app/sindicatos', 'Nova convenção'],
  ['/app/fornecedores', 'Novo fornecedor'],
  ['/app/plano-contas', 'Nova categoria'],
  ['/app/dispositivos', 'Novo relógio'],
] as const

percurso('o texto digitado numa janela de qualquer sala não se perde sem uma pergunta', async ({ abrir }) => {
  const admin = await abrir('admin', '/app/logs')
  // When several buttons share the name, the last in the document is taken.
  const botao = (name: string) => admin.getByRole('button', { name, exact: true }).last()
  const pergunta = admin.getByRole('dialog', { name: 'Sair sem salvar?' })

  for (const [endereco, abre] of JANELAS) {
    await navegar(admin, endereco)
    await botao(abre).click()
    const campo = admin.getByRole('dialog').getByRole('textbox').first()
    await campo.fill('Digitado agora')
    // Read back instead of reusing the literal, so a field that reshapes what it receives still
    // compares equal.
    const digitado = await campo.inputValue()
    // Kept as functions because each exit must run on its own turn, after the previous question
    // was dismissed. The companies window has one more exit, a link to another screen.
    const saidas = [
      () => botao('Fechar').click(),
      () => botao('Cancelar').or(botao('Voltar')).last().click(),
      () => admin.evaluate(() => history.back()),
      ...(endereco === '/app/empresas' ? [() => admin.getByText('Abrir Sindicatos e Convenções').click()] : []),
    ]
    for (const sair of saidas) {
      await sair()
      await pergunta.getByRole('button', { name: 'Continuar editando' }).click()
      await expect(pergunta).toBeHidden()
      await expect(campo).toHaveValue(digitado)
      // O navegador, que já tinha voltado, torna ao endereço da janela um instante depois da pergunta.
      await expect(admin).toHaveURL(({ pathname }) => pathname === endereco)
    }
    // The loop stayed every time, so the window is still open and dirty here; this time the person
    // really leaves.
    await admin.evaluate(() => history.back())
    await botao('Sair sem salvar').click()
    await expect(admin.getByRole('dialog')).toHaveCount(0)
  }

  await navegar(admin, '/app/agenda-escala')
  // Esta semana já está publicada e, ao domingo, também a seguinte.
  for (let vez = 0; vez < 2; vez++) await botao('Próximo período').click()
  await botao('Publicar o período').click()
  await expect(admin.getByRole('dialog', { name: /^Publicar \d+ turnos\?$/ })).toBeVisible()
  await admin.evaluate(() => history.back())
  await expect(admin.getByRole('dialog')).toHaveCount(0)
})
