import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { type ContaFinanceira, ehCaixa, type SaldoDaConta } from './tipos'

export interface Recusado {
  ok: false
  erro: string
  avisos: string[]
}

export const recusado = (erro: string): Recusado => ({ ok: false, erro, avisos: [] })

interface Pedido {
  de: ContaFinanceira
  para: ContaFinanceira
  valorCentavos: number
  em: Dia
}

function mover(conta: ContaFinanceira, centavos: number, em: Dia): { saldo: SaldoDaConta; aviso?: string } {
  const antes = conta.saldo!
  const deQuando = `O saldo de ${conta.apelido} é de ${diaBr(antes.em)}`
  if (antes.em > em) return { saldo: antes, aviso: `${deQuando} e já conta este dinheiro: ficou como estava.` }
  const valorCentavos = antes.valorCentavos + centavos
  const saldo: SaldoDaConta = { valorCentavos, em, origem: ehCaixa(conta) ? 'caixa' : 'digitado' }
  if (centavos < 0 && valorCentavos < 0)
    return { saldo, aviso: `${conta.apelido} fica com saldo negativo: ${formatarCentavos(valorCentavos)}.` }
  if (antes.em === em) return { saldo }
  return { saldo, aviso: `${deQuando}: o novo só soma o que foi lançado nesta conta desde então. Confira com o banco.` }
}

export function conferirTransferencia({
  de,
  para,
  valorCentavos,
  em,
}: Pedido): Recusado | { ok: true; avisos: string[]; saldoDe: SaldoDaConta; saldoPara: SaldoDaConta } {
  const valor = Math.round(valorCentavos)
  if (de.id === para.id) return recusado('Origem e destino não podem ser a mesma conta.')
  if (!(valor > 0)) return recusado('O valor precisa ser maior que zero.')
  if (!ehDiaIso(em)) return recusado('Informe o dia da transferência.')
  for (const { apelido, ativo, saldo } of [de, para]) {
    if (ativo === false) return recusado(`A conta ${apelido} está inativa.`)
    if (!Number.isFinite(saldo?.valorCentavos)) return recusado(`Informe o saldo de ${apelido} antes de transferir.`)
  }
  const saida = mover(de, -valor, em)
  const entrada = mover(para, valor, em)
  const avisos = [saida, entrada].flatMap(({ aviso }) => aviso ?? [])
  return { ok: true, avisos, saldoDe: saida.saldo, saldoPara: entrada.saldo }
}
