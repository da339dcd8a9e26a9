import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { soma, somaDe } from '@/data/empresa/somaDe'
import { compararTexto } from '@/data/texto/basico'
import { competenciaDoProximoPedido } from '../../compraDeBeneficio'
import { partesDaChave } from '../../contaCorrente/chaveDaConta'
import { empresasDeAntes, noMesmoContrato } from '../../contaCorrente/contratoDaConta'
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

/** Por que nenhum pedido vai acertar o saldo que ficou nesta empresa. */
export function porQueNaoSeAcerta(
  ficha: Funcionario | undefined,
  { empresaId, competencia }: Pick<LinhaDoExtrato, 'empresaId' | 'competencia'>,
): string {
  const continua = noMesmoContrato(ficha, competenciaDoProximoPedido(), competencia)
  // De quem se transferiu, ainda que se tenha desfeito, o pedido acerta o que ficou em todas as empresas do contrato.
  const entra = (ficha?.empresaId ?? '') === empresaId || (!!ficha?.empresasAnteriores && continua)
  if (!ficha || !estaAtivaEm(ficha) || !entra) return 'já saiu da empresa'
  return continua ? '' : 'do contrato que acabou'
}

/** Com o nome de quem só aparece no acerto de um pedido, e o que o próximo vai acertar na conta, em todas as empresas. */
export function comAsFichas(linhas: readonly LinhaDoExtrato[], funcionarios: readonly Funcionario[]) {
  const fichas = mapaPorId(funcionarios)
  const mes = competenciaDoProximoPedido()
  const aVista = new Set(linhas.map(({ empresaId }) => empresaId))
  const comNome = linhas.map(linha => {
    const ficha = fichas.get(linha.funcionarioId)
    return {
      ...linha,
      nome: linha.nome === linha.funcionarioId ? (ficha?.nome ?? linha.nome) : linha.nome,
      foraDoPedido: funcionarios.length ? porQueNaoSeAcerta(ficha, linha) : '',
    }
  })
  const somadas = agruparPor(
    comNome.filter(({ foraDoPedido }) => !foraDoPedido),
    ({ chaveLinha }) => chaveLinha,
  )
  return comNome.map(linha => {
    // Sem se ver uma das empresas, não se sabe quanto fica da soma.
    const seSabe = empresasDeAntes(fichas.get(linha.funcionarioId), mes).every(id => aVista.has(id))
    const noPedido = seSabe ? somaDe(somadas.get(linha.chaveLinha) ?? [], ({ extrato }) => extrato.saldo) : 0
    return { ...linha, noPedido }
  })
}

/** O que o próximo pedido de cada um vai acertar: o de quem saiu não entra em nenhum. */
export function noProximoPedido(linhas: ReturnType<typeof comAsFichas>) {
  // Quem se transferiu tem uma linha em cada empresa.
  const saldos = [...new Map(linhas.map(({ chaveLinha, noPedido }) => [chaveLinha, noPedido])).values()]
  return {
    devidoCentavos: soma(saldos.filter(saldo => saldo > 0)),
    sobrouCentavos: Math.abs(soma(saldos.filter(saldo => saldo < 0))),
  }
}

export type LinhaDoExtrato = ReturnType<typeof linhasDaEmpresa>[number]

/** Uma por pessoa e conta, da última apuração de cada empresa. */
export const linhasDoExtrato = (retratos: readonly Retrato[], pedidos: readonly PedidoBeneficio[]): LinhaDoExtrato[] =>
  retratos
    .flatMap(retrato => linhasDaEmpresa(retrato, pedidos))
    .sort((a, b) => compararTexto(a.nome, b.nome) || compararTexto(a.chave, b.chave))

export const reservadoDe = ({ movimentos }: ExtratoDaConta): number =>
  movimentos.reduce((soma, { reservado, centavos }) => soma + (reservado ? centavos : 0), 0)
