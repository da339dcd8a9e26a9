/*
 * Drives the contract tab of one employee record through a whole story in the browser: a backdated
 * raise is registered, its value corrected, its date moved and the change undone. The page does
 * the user's part, while direct database access prepares the record, plays the government event's
 * changes of state and reads back what was saved. The steps run in a fixed order, since each one
 * acts on the single history entry the previous one left.
 */
import { escolher } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'

const FICHA = `${RAIZ}/funcionarios/pessoa-061`

percurso(
  'o RH registra um dissídio retroativo, corrige o valor, troca a data e desfaz',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    // Starting at R$ 2.000,00 with an empty change list makes the raise the only history entry, so
    // undoing it must bring back exactly this salary and an empty history.
    await banco.atualizar(FICHA, { admissao: '2020-02-03', salarioCentavos: 200_000, vigenciasContratuais: [] })
    const evento = `${RAIZ}/esocial_eventos/do-dissidio`
    const rh = await abrir('rh', '/app/funcionarios?ficha=pessoa-061&aba=contrato')
    const salario = rh.getByLabel('Salário base')
    const historico = rh.getByRole('list', { name: 'Histórico do contrato' })
    const salvar = () => rh.getByRole('button', { name: 'Salvar', exact: true }).click()

    await salario.fill('2.310,00')
    await salvar()
    await rh.getByRole('main').getByText('Escolha o motivo da mudança.').waitFor()
    await escolher(rh, 'Motivo da mudança', 'Dissídio / convenção coletiva')
    await rh.getByLabel('Vale a partir de').fill('20/05/2025')
    await rh.getByLabel('Efeito retroativo desde').fill('01/03/2025')
    // A empresa só fecha a folha aqui há poucos meses.
    await rh.getByText(/^03\/2025 a .+ foram pagos noutro sistema: a diferença deles \(R\$/).waitFor()
    await salvar()
    await expect(historico).toContainText('Salário: R$ 2.000,00 → R$ 2.310,00')
    await expect(historico).toContainText('com efeito desde 01/03/2025')
    await rh.getByText('Ficha salva.').waitFor()

    const referencia = { funcionarioId: 'pessoa-061' }
    // The event is written as 'enviado', a state that blocks corrections, so the page must show
    // the wait message until the state becomes 'rascunho' below.
    await banco.gravar(evento, {
      codigo: 'S-2206',
      situacao: 'enviado',
      referencia,
      entrada: { dtAlteracao: '2025-05-20' },
    })
    await salario.fill('2.130,00')
    await rh.getByText('É correção de erro de digitação').click()
    await rh.getByText('O S-2206 da mudança de 20/05/2025 está a caminho do governo.').waitFor()
    await banco.atualizar(evento, { situacao: 'rascunho' })
    await rh.getByText('Vale de 01/03/2025 em diante; antes disso continua R$ 2.000,00.').waitFor()
    await salvar()
    await expect(historico).toContainText('Salário: R$ 2.000,00 → R$ 2.130,00')

    await historico.getByRole('button', { name: 'Trocar a data' }).click()
    await rh.getByRole('dialog').getByLabel('Vale a partir de').fill('02/06/2025')
    await rh.getByRole('dialog').getByRole('button', { name: 'Trocar a data' }).click()
    await expect.poll(() => banco.ler(evento)).toMatchObject({ situacao: 'descartado' })
    // Moving the change alters only aPartirDe; the retroactive date and the corrected salary must
    // survive. Polling gives the save time to reach the database.
    await expect
      .poll(() => banco.ler(FICHA))
      .toMatchObject({
        salarioCentavos: 213_000,
        vigenciasContratuais: [{ aPartirDe: '2025-06-02', dtEf: '2025-03-01', muda: { salarioCentavos: 213_000 } }],
      })

    await historico.getByRole('button', { name: 'Desfazer' }).click()
    await rh.getByRole('dialog').getByRole('button', { name: 'Desfazer' }).click()
    await expect(salario).toHaveValue('2.000,00')
    await expect(historico).toHaveCount(0)
  },
)
