/*
 * Drives the application in a browser, with direct access to its database, through two stories
 * about benefits in accounts payable. The first closes a payroll and checks that it does not post
 * the vale already paid by benefit orders, then that a termination shows the benefit balance. The
 * second plants three duplicated rows, deletes through the clean-up dialog and changes one row
 * while the confirmation is open. Both act through the screen and confirm the result in stored
 * documents, so the order of steps matters.
 */
import type { ServidorProprio } from '@ferramentas/base/servidorProprio'
import { navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type Despesa, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { comAsLinhas } from '@/folha/calculo/registrosDaFolha'
import { CATEGORIAS_DA_PONTE } from '@/folha/contas/categoriasDaFolha'
import { idAntigoDaPonte } from '@/folha/contas/ponteDaFolha'
import { abrirNaEmpresa, fecharNaPrevia } from '@/folha/fechamento/paraPercursos'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS, type LinhaDaFolhaFechada } from '@/folha/folhaFechada'
import { EXTRATOS, type ExtratoDaApuracao } from '../contaCorrente/tipos'
import type { CabecalhoDoPedido } from '../pedidos/tipos'
import { conflitosFolhaPedido } from './conflitos'

percurso.use({ agora: '2026-11-02 18:00' })

/**
 * Written as the whole description of the planted rows, which is how antigas finds them again by
 * exact equality.
 */
const EM_DOBRO = 'Folha — benefícios'

/** O vale de três postos, outra vez, como a folha antiga o lançava: um em aberto, um pago e um no banco. */
async function lancarEmDobro({ banco }: ServidorProprio['meios']): Promise<void> {
  const cabecalhos = await banco.buscar<CabecalhoDaFolha>(`${RAIZ}/${FOLHA_COM_LINHAS.colecao}`)
  const primeira = cabecalhos
    .filter(({ empresaId }) => empresaId === SERVICOS)
    .sort((a, b) => a.competencia.localeCompare(b.competencia))[0]!
  const guardadas = await banco.buscar<never>(`${RAIZ}/${FOLHA_COM_LINHAS.linhas}`)
  const { competencia, linhas } = comAsLinhas<CabecalhoDaFolha, LinhaDaFolhaFechada>([primeira], guardadas)[0]!
  const valeDe = ({ r }: LinhaDaFolhaFechada) => r.custoVTEmpresa + r.custoVREmpresa
  // Rows with no vale or no posto fall together under the empty key, and the filter then throws
  // that group away.
  const postos = [...agruparPor(linhas, linha => (valeDe(linha) ? linha.postoId : '') ?? '')].filter(([id]) => id)
  // Order matters: each entry is given to the posto at the same position, so the payroll must have
  // at least three postos with vale.
  const destinos = [
    { status: 'Pendente' },
    { status: 'Pago' },
    { status: 'Pendente', remessa: { arquivo: 'PAG1.REM' } },
  ]
  for (const [i, destino] of destinos.entries()) {
    const [postoId, equipe] = postos[i]!
    // The id is built from these same fields, as ehLinhaEmDobro will rebuild it; a difference
    // between them would keep the row out of the clean-up list.
    const endereco = { competenciaFolha: competencia, postoId, categoriaId: CATEGORIAS_DA_PONTE.beneficios }
    await banco.gravar(`${RAIZ}/despesas/${idAntigoDaPonte(endereco)}`, {
      ...endereco,
      ...destino,
      descricao: EM_DOBRO,
      origem: ORIGEM_DA_PONTE,
      valorCentavos: equipe.reduce((soma, linha) => soma + valeDe(linha), 0),
      dataCompetencia: `${competencia}-01`,
    })
  }
}

percurso('a folha não lança o vale que o pedido pagou, e a rescisão mostra o saldo', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  // Two sessions are open because the closing is done as rh and the posting as financeiro, on the
  // same month and company.
  const rh = await abrir('rh', '/app/prefolha?mes=2026-10', { empresa: VIGILANCIA })
  const financeiro = await abrir('financeiro', '/app/prefolha?mes=2026-10', { empresa: VIGILANCIA })
  await fecharNaPrevia(rh, '06/11/2026')
  await rh.getByRole('button', { name: 'Preparar o lote', exact: true }).click()
  await financeiro.getByRole('button', { name: 'Lançar no Contas a Pagar', exact: true }).click()
  await expect(financeiro.getByText('da folha de 10/2026 foram para o Contas a Pagar, por posto.')).toBeVisible()

  const contas = await banco.buscar<Despesa>(`${RAIZ}/despesas`)
  const daFolha = contas.filter(({ competenciaFolha }) => competenciaFolha === '2026-10')
  const { vt, vr, salario } = CATEGORIAS_DA_PONTE
  // Makes sure the payroll did post something; without it, the zero expected for VR below could
  // pass on an empty list.
  expect(daFolha.some(({ categoriaId }) => categoriaId === salario)).toBe(true)
  const emVales = (linhas: Despesa[], categoria: string) =>
    linhas.reduce((soma, { categoriaId, valorCentavos }) => soma + (categoriaId === categoria ? valorCentavos : 0), 0)
  // The expenses of the orders are picked by id prefix, which carries the month and the company.
  const dosPedidos = contas.filter(({ id }) => id.startsWith(`beneficio_2026-10_${VIGILANCIA}`))
  expect(emVales(daFolha, vr)).toBe(0)
  // Na folha só fica o transporte dos poucos que, sem cartão na ficha, os pedidos deixaram de fora.
  expect(emVales(daFolha, vt)).toBeLessThan(emVales(dosPedidos, vt) / 20)
  expect(conflitosFolhaPedido(contas, await banco.buscar<CabecalhoDoPedido>(`${RAIZ}/beneficios_pedidos`))).toEqual([])

  const extratos = await banco.buscar<ExtratoDaApuracao>(`${RAIZ}/${EXTRATOS}`, {
    filtros: [['competencia', '==', '2026-10']],
  })
  // The first non-zero balance of the statement, or undefined. find below uses it as a test, so a
  // statement with only zero balances is passed over.
  const saldoDe = ({ contas }: ExtratoDaApuracao) =>
    Object.values(contas).find(conta => conta.saldoCentavos)?.saldoCentavos
  const comSaldo = extratos.find(saldoDe)!
  await navegar(rh, `/app/funcionarios?ficha=${comSaldo.funcionarioId}&aba=rescisao`)
  await rh.getByRole('button', { name: 'Abrir o acerto de contas' }).click()
  // The sign is dropped before formatting, so the check holds for a balance in either direction.
  await expect(rh.getByText(/^Conta corrente de benefícios•/)).toContainText(
    formatarCentavos(Math.abs(saldoDe(comSaldo)!)),
  )
})

percurso(
  'a limpeza apaga o lançamento em dobro, mas não o que foi pago enquanto se decidia',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    await lancarEmDobro(servidor.meios)
    const antigas = async () =>
      (await banco.buscar<Despesa>(`${RAIZ}/despesas`)).filter(({ descricao }) => descricao === EM_DOBRO)
    const financeiro = await abrir('financeiro', '/app/despesas')
    // As sobras são de um mês que o financeiro da demonstração já fechou: só aqui ainda se veem.
    await financeiro.getByRole('button', { name: /^\d+ avisos$/ }).click()
    await expect(financeiro.getByRole('button', { name: 'Ver quais' })).toBeVisible()
    // Emptied only after the notice has been seen with the month still closed. From here on the
    // closing no longer counts when the rows are judged.
    await banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: '' })
    const noBanco = (await antigas()).find(({ remessa }) => remessa)!
    // Gives the bank row a cancelled remittance, which makes it one of the two that can be deleted
    // further on.
    await banco.atualizar(`${RAIZ}/despesas/${noBanco.id}`, { 'remessa.canceladaEm': '2026-11-02' })
    await abrirNaEmpresa(financeiro, VIGILANCIA, '/app/prefolha')
    await financeiro.getByRole('button', { name: 'Conferir e limpar' }).click()
    // All three rows match the payroll, including the paid one: the proof says the value is a
    // repeat, not that it can be deleted.
    await expect(financeiro.getByRole('cell', { name: 'Igual à folha fechada' })).toHaveCount(3)
    await financeiro.getByRole('button', { name: 'Marcar os que podem sair' }).click()
    // The two are the open row and the one with the cancelled remittance; the paid row stays
    // unticked.
    await financeiro.getByRole('button', { name: 'Apagar os marcados (2)' }).click()
    // Must come after the confirmation opens and before it is accepted. The screen still believes
    // the row can go, and only the reading made just before deletion can notice the payment.
    await banco.atualizar(`${RAIZ}/despesas/${noBanco.id}`, { status: 'Pago' })
    await financeiro.getByRole('button', { name: 'Apagar os 2 lançamentos' }).click()
    await expect(financeiro.getByText('Apaguei 1 de 2. 1 ficou(aram) — o motivo está na lista.')).toBeVisible()
    // What is left is the row planted as paid and the one paid during the confirmation; the open
    // row is gone.
    expect((await antigas()).map(({ status }) => status)).toEqual(['Pago', 'Pago'])
  },
)
