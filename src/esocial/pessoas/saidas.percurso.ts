/*
 * Drives two ways of leaving a company through the browser: a dismissal that is sent and then
 * excluded, and a transfer that is undone. Each journey writes the employee straight to the
 * database, acts through pages opened as `rh`, then compares what the page shows with what the
 * database holds. Events are read back as sorted "code situation" strings, so the assertions do
 * not depend on the order in which the search returns them.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import type { Banco } from '@nuvem/servidor/banco'
import { expect } from '@playwright/test'
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { Funcionario } from '@/cadastro/tipos'
import { fichaPronta } from '../admissao/paraTestes'
import type { EventoEsocial } from '../tipos'

// The fixed day is part of the expectations: the dismissal confirmed on the page ends up as
// `desligamentoEm` 2026-11-30, and the transfer types the same day as the last one at the origin.
percurso.use({ agora: '2026-11-30 18:00' })

type DoPercurso = Pick<Banco, 'gravar' | 'ler' | 'buscar'>

const contratar = (banco: DoPercurso) =>
  banco.gravar(
    `${RAIZ}/funcionarios/ana`,
    fichaPronta({
      empresaId: SERVICOS,
      matricula: '9001',
      // De antes de a empresa enviar por aqui: a admissão já está no governo.
      admissao: '2020-10-05',
      status: 'Ativo',
      pis: '120.56412.54-7',
      nomeMae: 'Rosa Lima',
    }),
  )

const fichaDaAna = (banco: DoPercurso) => banco.ler<Funcionario>(`${RAIZ}/funcionarios/ana`)

const eventosDaAna = async (banco: DoPercurso) =>
  (
    await banco.buscar<EventoEsocial>(`${RAIZ}/esocial_eventos`, {
      filtros: [['referencia.funcionarioId', '==', 'ana']],
    })
  )
    .map(({ codigo, situacao }) => `${codigo} ${situacao}`)
    .sort()

percurso('o desligamento gera o S-2299; excluído no ensaio, a ficha não muda', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  await contratar(banco)
  const rh = await abrir('rh', '/app/funcionarios?ficha=ana&aba=rescisao')
  await rh.getByRole('button', { name: 'Abrir o acerto de contas' }).click()
  await rh.getByLabel('Vale pago no mês da saída').fill('0')
  await rh.getByRole('button', { name: 'Confirmar o desligamento' }).click()
  await rh
    .getByRole('dialog', { name: 'Confirmar o desligamento' })
    .getByRole('button', { name: 'Confirmar o desligamento' })
    .click()
  await expect(rh.getByText('Desligamento no eSocial (S-2299):')).toContainText('Rascunho')

  const central = await abrir('rh', '/app/esocial?aba=pessoas&pessoa=ana')
  // Playwright matches the name as a substring, so `first()` keeps this locator on one element if
  // another open dialog also carries the name.
  const cartao = central.getByRole('dialog', { name: 'Ana Beatriz Lima' }).first()
  // Without `exact`, the match would ignore case and accept any button whose name merely contains
  // "abrir".
  await cartao.getByRole('button', { name: 'abrir', exact: true }).click()
  await central.getByRole('button', { name: /^Aprovar/ }).click()
  await central
    .getByRole('dialog', { name: 'Aprovar e enviar' })
    .getByRole('button', { name: 'Aprovar e enviar' })
    .click()
  // The acceptance arrives some time after the click, so the database is polled instead of being
  // read once.
  await expect.poll(() => eventosDaAna(banco)).toEqual(['S-2299 aceito'])
  await central.keyboard.press('Escape')

  await cartao
    .getByRole('listitem')
    .filter({ hasText: 'Desfazer o desligamento' })
    .getByRole('button', { name: 'Ver' })
    .click()
  await cartao.getByLabel('Motivo (vai no S-3000 e na trilha)').fill('Lançado por engano')
  await cartao.getByRole('button', { name: 'Cancelar o desligamento no eSocial' }).click()
  await expect.poll(() => eventosDaAna(banco)).toEqual(['S-2299 excluido', 'S-3000 aceito'])
  // Both events have run their course, yet the person remains dismissed: in this environment an
  // accepted S-3000 does not bring the record back.
  expect(await fichaDaAna(banco)).toMatchObject({ status: 'Desligado', desligamentoEm: '2026-11-30' })
})

percurso('a transferência gera os dois lados e é desfeita', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  await contratar(banco)
  // Only the destination's configuration is written here, since it has to issue the S-2200 side of
  // the transfer.
  await banco.gravar(`${RAIZ}/esocial_config/${VIGILANCIA}`, { ambiente: 'falso' })
  const rh = await abrir('rh', '/app/esocial?aba=pessoas&pessoa=ana')
  await rh.getByRole('button', { name: 'Transferir' }).click()
  await rh.getByLabel('Último dia na empresa de origem').fill('30/11/2026')
  await expect(rh.getByText('que ESPERA o aceite do S-2299 da origem')).toBeVisible()
  await rh.getByRole('button', { name: 'Confirmar a transferência' }).click()
  // One pattern covers the exit (S-2299) and the admission (S-2200); a count of two proves that
  // both sides exist as drafts.
  await expect(rh.getByText(/: S-2(299|200) rascunho$/)).toHaveCount(2)
  // The record changes company on confirmation, while both events are still drafts.
  expect((await fichaDaAna(banco))?.empresaId).toBe(VIGILANCIA)

  await rh.getByRole('button', { name: 'Desfazer a transferência' }).click()
  await rh.getByLabel('Motivo (fica registrado com o seu nome)').fill('O contrato não saiu')
  // `exact` is needed because "Desfazer" is also contained in "Desfazer a transferência".
  await rh.getByRole('button', { name: 'Desfazer', exact: true }).click()
  await expect(rh.getByText('Transferência desfeita.')).toBeVisible()
  // Neither draft had gone out, so undoing discards them, and the full list shows that no S-3000
  // was created.
  expect(await eventosDaAna(banco)).toEqual(['S-2200 descartado', 'S-2299 descartado'])
  expect((await fichaDaAna(banco))?.empresaId).toBe(SERVICOS)
})
