import { compararTexto } from '@/data/texto/basico'
import { partesDaChave } from '../../contaCorrente/chaveDaConta'
import { contasConhecidas, extratoPeloRetrato } from '../../contaCorrente/extrato'
import type { ExtratoDaConta, Retrato } from '../../contaCorrente/tipos'
import type { PedidoBeneficio } from '../../pedidos/tipos'

function linhasDaEmpresa(retrato: Retrato, todos: readonly PedidoBeneficio[]) {
  const { empresaId, competencia, pessoas } = retrato
  const pedidos = todos.filter(pedido => pedido.empresaId === empresaId && pedido.competencia > competencia)
  return [...contasConhecidas([retrato], pedidos)].flatMap(([funcionarioId, { nome, chaves }]) =>
    Array.from(chaves, chave => {
      const conta = pessoas[funcionarioId]?.contas[chave]
      return {
        chaveLinha: `${funcionarioId}|${chave}`,
        funcionarioId,
        nome,
        chave,
        competencia,
        empresaId,
        empresaNome: retrato.empresaNome || '—',
        beneficio: partesDaChave(chave).beneficio,
        postos: Object.keys({ ...conta?.realizadoPorPosto, ...conta?.saldoPorPosto }),
        extrato: extratoPeloRetrato({ retrato, funcionarioId, chave, pedidos }),
        previsto: conta?.previstoCentavos ?? 0,
        realizado: conta?.realizadoCentavos ?? 0,
        diferenca: conta?.diferencaCentavos ?? 0,
        semPonto: !!conta?.semPonto,
        soSaldo: !!conta?.soSaldo,
      }
    }),
  )
}

export type LinhaDoExtrato = ReturnType<typeof linhasDaEmpresa>[number]

/** Uma por pessoa e conta, da última apuração de cada empresa. */
export const linhasDoExtrato = (retratos: readonly Retrato[], pedidos: readonly PedidoBeneficio[]): LinhaDoExtrato[] =>
  retratos
    .flatMap(retrato => linhasDaEmpresa(retrato, pedidos))
    .sort((a, b) => compararTexto(a.nome, b.nome) || compararTexto(a.chave, b.chave))

export const reservadoDe = ({ movimentos }: ExtratoDaConta): number =>
  movimentos.reduce((soma, { reservado, centavos }) => soma + (reservado ? centavos : 0), 0)
