import { navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CATEGORIAS_DA_PONTE } from '@/financeiro/custoDaFolha/categorias'
import type { Despesa } from '@/financeiro/despesa'
import { abrirNaEmpresa, fecharNaPrevia } from '@/folha/fechamento/paraPercursos'
import { EXTRATOS, type ExtratoDaApuracao } from '../contaCorrente/tipos'
import type { CabecalhoDoPedido } from '../pedidos/tipos'
import { conflitosFolhaPedido } from './conflitos'

percurso.use({ agora: '2026-11-30 18:00' })

percurso('a folha não lança o vale que o pedido pagou, e a rescisão mostra o saldo', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  const rh = await abrir('rh', '/app/prefolha?mes=2026-10', { empresa: VIGILANCIA })
  const financeiro = await abrir('financeiro', '/app/prefolha?mes=2026-10', { empresa: VIGILANCIA })
  await fecharNaPrevia(rh, '06/11/2026')
  await rh.getByRole('button', { name: 'Preparar o lote', exact: true }).click()
  await financeiro.getByRole('button', { name: 'Lançar no Contas a Pagar', exact: true }).click()
  await expect(financeiro.getByText('da folha de 10/2026 foram para o Contas a Pagar, por posto.')).toBeVisible()

  const contas = await banco.buscar<Despesa>(`${RAIZ}/despesas`)
  const daFolha = contas.filter(({ competenciaFolha }) => competenciaFolha === '2026-10')
  const { vt, vr, salario } = CATEGORIAS_DA_PONTE
  expect(daFolha.some(({ categoriaId }) => categoriaId === salario)).toBe(true)
  const emVales = (linhas: Despesa[], categoria: string) =>
    linhas.reduce((soma, { categoriaId, valorCentavos }) => soma + (categoriaId === categoria ? valorCentavos : 0), 0)
  const dosPedidos = contas.filter(({ id }) => id.startsWith(`beneficio_2026-10_${VIGILANCIA}`))
  expect(emVales(daFolha, vr)).toBe(0)
  // Na folha só fica o transporte dos poucos que, sem cartão na ficha, os pedidos deixaram de fora.
  expect(emVales(daFolha, vt)).toBeLessThan(emVales(dosPedidos, vt) / 20)
  expect(conflitosFolhaPedido(contas, await banco.buscar<CabecalhoDoPedido>(`${RAIZ}/beneficios_pedidos`))).toEqual([])

  const extratos = await banco.buscar<ExtratoDaApuracao>(`${RAIZ}/${EXTRATOS}`, {
    filtros: [['competencia', '==', '2026-10']],
  })
  const saldoDe = ({ contas }: ExtratoDaApuracao) =>
    Object.values(contas).find(conta => conta.saldoCentavos)?.saldoCentavos
  const comSaldo = extratos.find(saldoDe)!
  await navegar(rh, `/app/funcionarios?ficha=${comSaldo.funcionarioId}&aba=rescisao`)
  await rh.getByRole('button', { name: 'Abrir o acerto de contas' }).click()
  await expect(rh.getByText(/^Conta corrente de benefícios•/)).toContainText(
    formatarCentavos(Math.abs(saldoDe(comSaldo)!)),
  )
})

percurso(
  'a limpeza apaga o lançamento em dobro, mas não o que foi pago enquanto se decidia',
  async ({ abrir, servidor }) => {
    const { banco } = servidor.meios
    const antigas = async () =>
      (await banco.buscar<Despesa>(`${RAIZ}/despesas`)).filter(({ descricao }) =>
        descricao?.startsWith('Folha — benefícios'),
      )
    const financeiro = await abrir('financeiro', '/app/despesas')
    // As sobras são de um mês que o financeiro da demonstração já fechou: só aqui ainda se veem.
    await financeiro.getByRole('button', { name: /^\d+ avisos$/ }).click()
    await expect(financeiro.getByRole('button', { name: 'Ver quais' })).toBeVisible()
    await banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: '' })
    const noBanco = (await antigas()).find(({ remessa }) => remessa)!
    await banco.atualizar(`${RAIZ}/despesas/${noBanco.id}`, { 'remessa.canceladaEm': '2026-11-30' })
    await abrirNaEmpresa(financeiro, VIGILANCIA, '/app/prefolha')
    await financeiro.getByRole('button', { name: 'Conferir e limpar' }).click()
    await expect(financeiro.getByRole('cell', { name: 'Igual à folha fechada' })).toHaveCount(3)
    await financeiro.getByRole('button', { name: 'Marcar os que podem sair' }).click()
    await financeiro.getByRole('button', { name: 'Apagar os marcados (2)' }).click()
    await banco.atualizar(`${RAIZ}/despesas/${noBanco.id}`, { status: 'Pago' })
    await financeiro.getByRole('button', { name: 'Apagar os 2 lançamentos' }).click()
    await expect(financeiro.getByText('Apaguei 1 de 2. 1 ficou(aram) — o motivo está na lista.')).toBeVisible()
    expect((await antigas()).map(({ status }) => status)).toEqual(['Pago', 'Pago'])
  },
)
