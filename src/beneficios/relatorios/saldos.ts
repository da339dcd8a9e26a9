import { agruparPor } from '@/data/empresa/agruparPor'
import { soma } from '@/data/empresa/somaDe'
import { acertosDe } from '../contaCorrente/acertosDosPedidos'
import { ultimaApuracaoPorEmpresa } from '../contaCorrente/cadeia'
import { extratoPeloRetrato } from '../contaCorrente/extrato'
import type { PedidoBeneficio } from '../pedidos/tipos'
import type { BaseDosRelatorios, FatoDoRelatorio, Saldos } from './tipos'

export const chaveDoSaldo = ({ funcionarioId, conta }: Pick<FatoDoRelatorio, 'funcionarioId' | 'conta'>): string =>
  `${funcionarioId}|${conta}`

/** A parte do saldo que é de uma das empresas por que a pessoa passou. */
export const chaveDoSaldoNaEmpresa = (fato: Pick<FatoDoRelatorio, 'funcionarioId' | 'conta' | 'empresaId'>): string =>
  `${chaveDoSaldo(fato)}|${fato.empresaId}`

/** A última apuração de cada empresa; o retrato é nulo quando ela não chegou inteira. */
export const retratosPorEmpresa = ({ cabecalhos, apuracoes }: Pick<BaseDosRelatorios, 'cabecalhos' | 'apuracoes'>) =>
  new Map(
    ultimaApuracaoPorEmpresa(cabecalhos).map(cabecalho => {
      const retrato = apuracoes.find(({ id, versao }) => id === cabecalho.id && versao === cabecalho.versao) ?? null
      return [cabecalho.empresaId ?? '', { cabecalho, retrato }]
    }),
  )

export function acertosPorPessoa(pedidos: readonly PedidoBeneficio[]): Map<string, PedidoBeneficio[]> {
  const porPessoa = new Map<string, PedidoBeneficio[]>()
  for (const pedido of pedidos)
    for (const [id, acertos] of agruparPor(acertosDe(pedido), ({ funcionarioId }) => funcionarioId))
      porPessoa.set(id, [...(porPessoa.get(id) ?? []), { ...pedido, acertos }])
  return porPessoa
}

/** Quem mudou de empresa tem a mesma conta nas duas. */
export const contasDosFatos = (fatos: readonly FatoDoRelatorio[]) =>
  Array.from(agruparPor(fatos, chaveDoSaldo), ([chave, daConta]) => {
    const { funcionarioId, nome, conta } = daConta[0]!
    return { chave, funcionarioId, nome, conta, empresas: [...new Set(daConta.map(({ empresaId }) => empresaId))] }
  })

/** Fica de fora a conta de uma empresa cuja última apuração não chegou inteira: o saldo dela não se sabe. */
export function saldosDeHoje(base: BaseDosRelatorios, fatos: readonly FatoDoRelatorio[]): Saldos {
  const ultimas = retratosPorEmpresa(base)
  const acertos = acertosPorPessoa(base.pedidos)
  const saldos = new Map<string, number>()
  for (const { chave, funcionarioId, conta, empresas } of contasDosFatos(fatos)) {
    const apuradas = empresas.filter(id => ultimas.has(id))
    if (apuradas.some(id => !ultimas.get(id)!.retrato)) continue
    const busca = { funcionarioId, chave: conta, pedidos: acertos.get(funcionarioId) ?? [] }
    const nasEmpresas = apuradas.map(empresaId => {
      const { saldo } = extratoPeloRetrato({ ...busca, retrato: ultimas.get(empresaId)!.retrato })
      saldos.set(chaveDoSaldoNaEmpresa({ funcionarioId, conta, empresaId }), saldo)
      return saldo
    })
    saldos.set(chave, soma(nasEmpresas))
  }
  return saldos
}
