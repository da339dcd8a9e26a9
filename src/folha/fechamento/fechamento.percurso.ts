/*
 * Drives a browser through two stories of closing a payroll and checks both the screen and the
 * stored documents. In the first, two tabs try to close the same month, one is refused, and the
 * payslips are then published without repeats. In the second, one person is reopened, receives a
 * reimbursement and is closed again, before the whole month is cancelled. The steps depend on each
 * other, so moving one changes what the later ones find.
 */
import { assentar } from '@ferramentas/percursos/assentar'
import { navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import type { LinhaGuardada } from '@nuvem/comum/linhas'
import { expect } from '@playwright/test'
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { nomesOuvidos } from '@/data/ui/avisos/paraPercursos'
import type { Contracheque } from '../contracheques/contracheque'
import { abrirPublicacao } from '../contracheques/paraPercursos'
import type { CabecalhoDaFolha, LinhaDaFolhaFechada } from '../folhaFechada'
import { abrirNaEmpresa, fecharNaPrevia, irAteAJanelaDeFechar } from './paraPercursos'

// On this day October has just ended, and mesesFechados in demonstracao.ts gives September as its
// newest month. October is therefore still open for the first story, and September is already
// closed for the second.
percurso.use({ agora: '2026-11-02 18:00' })

percurso('o RH fecha o mês passado e publica; a outra aba que também fecha é recusada', async ({ abrir, servidor }) => {
  const rh = await abrir('rh', '/app/fechamento-folha?mes=2026-09')
  // This tab opens October while it is still open; the later refusal depends on that.
  const outraAba = await abrir('rh', '/app/prefolha?mes=2026-10', { empresa: VIGILANCIA })
  // Abrir uma empresa aqui não muda a das outras telas, e o voltar leva à lista.
  await rh.getByRole('row').nth(1).click()
  await rh.getByRole('radio', { name: 'Governo' }).waitFor()
  await expect(rh.getByRole('button', { name: 'Empresa: Todas as empresas' })).toBeVisible()
  await rh.goBack()
  await expect(rh.getByText('Empresas fechadas')).toBeVisible()
  const fechada = { nome: expect.stringMatching(/^Maré Clara .* Fechada em .* R\$/), descricao: '' }
  // Polled because the rows may still be arriving when the heading is already there.
  await expect.poll(() => nomesOuvidos(rh, 'row')).toContainEqual(fechada)
  // Sem dizer o mês: nos primeiros dias, é o que acabou que se fecha.
  await abrirNaEmpresa(rh, VIGILANCIA, '/app/prefolha')
  // Quem não vê a tela ouve as ressalvas antes de as aceitar, cada uma uma vez.
  await assentar(outraAba)
  await outraAba.getByRole('button', { name: 'Fechar a competência', exact: true }).click()
  const pergunta = outraAba.getByRole('dialog', { name: /^O checkup aponta/ })
  await pergunta.waitFor()
  // The warnings are read from the dialog itself, so the test does not depend on how many the
  // example data produces.
  const ressalvas = await pergunta.getByRole('listitem').allInnerTexts()
  const comONome = 'Ao fechar assim mesmo, estas ressalvas ficam gravadas no mês, junto com o seu nome.'
  // Comparing the whole list proves that there is one dialog and that its description holds each
  // warning once, in order, followed by the notice about the name.
  expect(await nomesOuvidos(outraAba, 'dialog')).toEqual([
    { nome: `O checkup aponta ${ressalvas.length} ressalvas`, descricao: [...ressalvas, comONome].join(' ') },
  ])
  // The second tab must reach the closing window before the first one closes the month; afterwards
  // the button that leads there is gone.
  await irAteAJanelaDeFechar(outraAba)
  await fecharNaPrevia(rh, '06/11/2026')
  // Enquanto o fechamento chega à outra aba, a recusa dela é a de quem ainda carrega.
  await expect(outraAba.getByText('Reabrir a competência')).toBeAttached()
  await outraAba.getByRole('button', { name: 'Fechar sem a data' }).click()
  await expect(outraAba.getByText('Esta competência já está fechada. Reabra antes de fechar de novo.')).toBeVisible()

  // Read straight from the store, to compare the screen with what was really saved: the day typed
  // as 06/11/2026 is kept as 2026-11-06.
  const folha = (await servidor.meios.banco.ler(`${RAIZ}/folhas_fechadas/2026-10__${VIGILANCIA}`)) as CabecalhoDaFolha
  expect(folha.pagamentoEm).toBe('2026-11-06')
  await expect(rh.getByText(formatarCentavos(folha.totalLiquidoCentavos)).first()).toBeVisible()

  // A function and not a value, because the same query runs after the first publication and again
  // after the second attempt.
  const publicados = () =>
    servidor.meios.banco.buscar<Contracheque>(`${RAIZ}/contracheques`, { filtros: [['competencia', '==', '2026-10']] })
  const pessoas = folha.linhasGuardadas!.total
  await (await abrirPublicacao(rh)).getByRole('button', { name: `Publicar ${pessoas} contracheques` }).click()
  await expect(rh.getByText(`${pessoas} documentos publicados no app e no portal.`)).toBeVisible()
  const primeiros = await publicados()
  // The net amounts of the payslips have to add up to the closed total, to the centavo.
  expect(primeiros.reduce((soma, { documento }) => soma + documento.liquido, 0)).toBe(folha.totalLiquidoCentavos)
  await rh.getByRole('link', { name: /^Falta fechar / }).click()
  await expect(rh.getByRole('button', { name: 'Fechar a competência', exact: true })).toBeVisible()
  await outraAba.reload()
  const deNovo = await abrirPublicacao(outraAba)
  await expect(deNovo).toContainText('Nada novo para publicar: todos já estavam iguais.')
  await expect(deNovo.getByRole('button', { name: /^Publicar/ })).toHaveCount(0)
  // Whole documents are compared, so even a rewrite that changed just one field would fail here.
  expect(await publicados()).toEqual(primeiros)

  await navegar(outraAba, '/app/fechamento-folha')
  await outraAba.getByRole('row').nth(1).click()
  await expect(outraAba.getByText('A conta, como foi congelada')).toBeVisible()
  // The name matches as part of a longer one, so first() settles which button is pressed.
  await outraAba.getByRole('dialog').getByRole('button', { name: 'Fechar' }).first().click()
  await expect(outraAba.getByText(formatarCentavos(folha.totalLiquidoCentavos))).toBeVisible()
  await outraAba.getByRole('radio', { name: 'Governo' }).click()
  await expect(outraAba.getByText('nada enviado').first()).toBeVisible()
})

percurso(
  'o RH reabre uma pessoa e a fecha de novo: muda uma linha, e a paga fica guardada',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const id = `2026-09__${SERVICOS}`
    // Returns the bare lines without the fields stored around them, so that lines from the two
    // collections can be compared directly.
    const linhasEm = async (colecao: string) => {
      const guardadas = await banco.buscar(`${RAIZ}/${colecao}`, {
        filtros: [
          ['competencia', '==', '2026-09'],
          ['empresaId', '==', SERVICOS],
        ],
      })
      return (guardadas as unknown as LinhaGuardada<LinhaDaFolhaFechada>[]).map(({ linha }) => linha)
    }
    // The first line found is the person to reopen. The later check compares by position, so it
    // also relies on the query keeping its order.
    const [paga, ...outras] = await linhasEm('folhas_fechadas_linhas')
    const { funcionarioId, funcionarioNome, r } = paga!

    const rh = await abrir('rh', '/app/prefolha?mes=2026-09', { empresa: SERVICOS })
    await rh.getByRole('region', { name: 'Pessoas do mês' }).getByText(funcionarioNome).click()
    await rh.getByRole('button', { name: 'Reabrir só esta pessoa' }).click()
    await rh.getByLabel('Motivo da reabertura').fill('Faltou o reembolso do uniforme.')
    await rh.getByRole('button', { name: 'Reabrir esta pessoa' }).click()
    await expect(rh.getByText('Reaberta só ela nesta folha')).toBeVisible()
    // The reimbursement is written directly to the store, and the open page has to pick it up by
    // itself.
    await banco.criar(`${RAIZ}/lancamentos_previa/uniforme`, {
      competencia: '2026-09',
      empresaId: SERVICOS,
      funcionarioId,
      funcionarioNome,
      situacao: 'ativo',
      origem: 'avulso',
      natureza: 'reembolso',
      valorCentavos: 80_00,
      descricao: 'Uniforme',
      referencia: null,
      criadoEm: '2026-11-02T21:00:00.000Z',
    })
    // A reimbursement of 80_00 raises the net by the same amount: 2000_00 would become 2080_00.
    // Waiting for this text makes sure the entry has arrived before the person is closed again.
    await expect(rh.getByText(`pela conta de agora: ${formatarCentavos(r.liquido + 80_00)}`)).toBeVisible()
    // Enquanto algo do mês ainda chega, o fechamento pede que se tente de novo.
    await assentar(rh)
    await rh.getByRole('button', { name: 'Fechar de novo só esta pessoa' }).click()
    // This day is outside September and October, the two months validarDiaDoPagamento accepts for
    // this payroll. It fits validarDiaDaDiferenca, whose limit is 31 December when today is 2
    // November.
    await rh.getByLabel('Dia em que se paga a diferença').fill('20/11/2026')
    await rh.getByRole('button', { name: 'Fechar com esta data' }).click()
    await expect(rh.getByText('A versão paga ficou guardada')).toBeVisible()

    // The other lines must come back unchanged, and the versions collection must hold exactly the
    // one line that was paid.
    expect(await linhasEm('folhas_fechadas_linhas')).toMatchObject([{ r: { liquido: r.liquido + 80_00 } }, ...outras])
    expect(await linhasEm('folhas_fechadas_versoes_linhas')).toEqual([paga])
    await navegar(rh, '/app/fechamento-folha?mes=2026-09')
    await rh.getByRole('radio', { name: 'Histórico' }).click()
    // The texts are matched in order, with the new closing before the reason and the first closing
    // last.
    await expect(rh.getByRole('list', { name: 'Histórico do mês' }).getByRole('listitem')).toContainText([
      `1 pessoa(s) · líquido ${formatarCentavos(r.liquido + 80_00)}`,
      'Motivo: Faltou o reembolso do uniforme.',
      `${outras.length + 1} pessoa(s)`,
    ])

    await rh.getByRole('button', { name: 'Cancelar o fechamento' }).click()
    await rh.getByLabel('Por que precisa cancelar?').fill('Refazer o mês inteiro.')
    await rh.getByRole('dialog').getByRole('button', { name: 'Cancelar o fechamento' }).click()
    await expect(rh.getByRole('button', { name: /^Setembro de 2026\s*Reaberta/ })).toBeVisible()
    // Polled because the stored mark may arrive a little after the screen changes.
    await expect.poll(() => banco.ler(`${RAIZ}/meses_fechados/${id}`)).toHaveProperty('reabertaEm')
  },
)
