/*
 * Walks one diária through the browser from its price to its payment and beyond, with two sessions
 * open at once: financeiro sets the value and sends the payment, operacoes schedules the person
 * and later removes them. The steps depend on each other, since the extra exists only after the
 * scheduling and the last check needs it already sent. Post and person are written straight to the
 * database to start from a known state.
 */
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { papelDoBotao } from '../relatorios/paraPercursos'

// The clock is fixed on the eve of the shift, which is why the sent date expected further down is
// a day earlier than the shift's.
percurso.use({ agora: '2026-11-30 18:00' })

const POSTO = 'Guarita do Cais'
const NOME = 'Odete Quaresma'
const FUNCAO = 'Manobrista'

percurso('a cobertura de um freelancer é paga pela tabela, e tirá-la depois só avisa', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  const previstos = [{ funcao: FUNCAO, quantidade: 1, escala: '5x2', horaInicio: '08:00', horaFim: '17:00' }]
  await banco.gravar(`${RAIZ}/postos/cais`, { nome: POSTO, clienteId: 'cliente-03', regimeEscala: 'escala', previstos })
  await banco.gravar(`${RAIZ}/funcionarios/odete`, {
    nome: NOME,
    cargo: FUNCAO,
    status: 'Ativo',
    vinculo: 'Freelancer',
  })

  const financeiro = await abrir('financeiro', '/app/valores-do-extra')
  // exact matters: without it "Escalar" would also match "Escalar só neste dia".
  const botao = (name: string, pagina = financeiro) => pagina.getByRole('button', { name, exact: true })
  await botao('Novo valor').click()
  await escolher(financeiro, 'Função', FUNCAO)
  // The field takes centavos, so 18750 shows up later as R$ 187,50.
  await financeiro.getByLabel('Valor da diária').fill('18750')
  await botao('Gravar o valor').click()
  await expect(financeiro.getByText('Valor gravado.')).toBeVisible()

  const operacoes = await abrir('operacoes', '/app/agenda-escala?dia=cais|2026-12-01')
  await botao('Escalar só neste dia', operacoes).click()
  await operacoes
    .getByRole('button', { name: `${NOME} FREELA` })
    .first()
    .click()
  // Ninguém lança a própria diária.
  const deQuemEscala = (funcionarioId: string | null) =>
    banco.atualizar(`${RAIZ}/usuarios/${QUEM_ENTRA.operacoes.uid}`, { funcionarioId })
  // Linking the logged-in user to the freelancer's record must bring up the refusal, and unlinking
  // must clear it. Seeing it visible first keeps the hidden check from passing on a text that
  // never appeared.
  const recusa = operacoes.getByText('O seu próprio turno pago como diária, outra pessoa lança.')
  await deQuemEscala('odete')
  await expect(recusa).toBeVisible()
  await deQuemEscala(null)
  await expect(recusa).toBeHidden()
  await botao('Escalar', operacoes).click()

  await navegar(financeiro, '/app/extras-a-pagar')
  await financeiro.getByPlaceholder('Buscar pelo nome…').fill(NOME)
  const linha = financeiro.getByRole('row', { name: NOME })
  // The missing space is expected: the amount and its origin are separate pieces of one cell, read
  // as joined text. The origin is the general table because no price was set for this post.
  await expect(linha).toContainText(/R\$ 187,50tabela geral.*A pagar/)
  await financeiro.getByLabel(`Marcar o extra de ${NOME} em 01/12/2026`).check()
  await botao('Enviar para pagamento').click()
  await botao('Marcar como enviado').click()
  await expect(financeiro.getByText('1 extra(s) marcado(s) como enviado(s) para pagamento — R$ 187,50.')).toBeVisible()
  // Once sent, the extra leaves the list of pending ones; the search by period below finds it
  // again.
  await expect(linha).toHaveCount(0)

  await financeiro.getByRole('radio', { name: 'Por período' }).click()
  await financeiro.getByRole('button', { name: 'Período' }).click()
  // The shift falls after the fixed today, so the period has to be stretched to reach it.
  await financeiro.getByLabel('Data final do período').fill('01/12/2026')
  await expect(linha).toContainText(/Enviado para pagamentopor .* em 30\/11\/2026/)
  const papel = await papelDoBotao(botao('Imprimir'))
  await expect(papel.locator('body')).toContainText(`Filtros: nome "${NOME}"`)
  // The one-item array also requires the printed table to have exactly one row.
  await expect(papel.locator('.dados tbody tr')).toHaveText([/Odete Quaresma.*R\$\s187,50.*Enviado para pagamento/])

  await botao(`Ações de ${NOME}`, operacoes).click()
  await operacoes.getByRole('menuitem', { name: 'Tirar deste dia' }).click()
  await operacoes
    .getByRole('dialog')
    .last()
    .getByRole('button', { name: /^Tirar/ })
    .click()
  // Removing the shift after payment must not cancel the extra: value and status stay, and only
  // the warning is added.
  await expect(linha).toContainText(/R\$ 187,50.*Enviado para pagamento.*O turno foi tirado da escala depois do envio/)
})
