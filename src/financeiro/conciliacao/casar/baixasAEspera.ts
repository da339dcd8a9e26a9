import { agruparPor } from '@/data/empresa/agruparPor'
import type { CarimboDaConciliacao } from '@/data/lancamentos/conciliacao'
import type { Despesa } from '@/data/lancamentos/despesa'
import { type ContaFinanceira, ehCaixa } from '../../contas/tipos'
import {
  type Achada,
  comOsNomeadosPrimeiro,
  MAIS_CANDIDATOS,
  montarAgenda,
  type Oferta,
  procurarNaAgenda,
} from './agendaDeTitulos'
import { carimbosDoTitulo } from './carimbos'
import { pixPelaPessoa } from './pixDaPessoa'
import type { DeQuemANomeia, LadoDoTitulo, Titulo, TransacaoDoExtrato } from './tipos'
import {
  type Baixa,
  baixasDoTitulo,
  descricaoDoTitulo,
  ehDosEventos,
  JANELA_DE_DIAS,
  jurosDaLinha,
  ladoDaLinha,
  tituloCancelado,
} from './titulo'

type ContaId = string | null | undefined

/** Uma baixa lançada à mão que nenhuma linha do banco explica ainda; `data` é o dia dela. */
export interface BaixaAEspera<T extends Titulo = Titulo> extends Oferta {
  titulo: T
  posicao: number
  contaBancariaId: ContaId
}

/** A de cada linha: entre iguais, a que tem os juros que a linha lhe deixou. */
function baixasExplicadas(baixas: readonly Baixa[], carimbos: readonly CarimboDaConciliacao[]): ReadonlySet<Baixa> {
  const explicadas = new Set<Baixa>()
  if (!carimbos.length) return explicadas
  const porExplicar = agruparPor(baixas, ({ em, valorCentavos }) => `${em.slice(0, 10)}:${valorCentavos}`)
  // Quem menos diz de si escolhe por último.
  const incerteza = (carimbo: CarimboDaConciliacao) =>
    Number(!carimbo.contaId) * 2 + Number(jurosDaLinha(carimbo) === undefined)
  for (const carimbo of carimbos.toSorted((a, b) => incerteza(a) - incerteza(b))) {
    const { em, baixaEm, contaId, rateio } = carimbo
    const iguais = porExplicar.get(`${baixaEm ?? em}:${rateio!.parteCentavos}`) ?? []
    const juros = jurosDaLinha(carimbo)
    const daConta = ({ contaBancariaId }: Baixa) => !contaId || !contaBancariaId || contaId === contaBancariaId
    const comOsJuros = iguais.findIndex(um => daConta(um) && (um.encargosCentavos ?? 0) === (juros ?? 0))
    const dela = comOsJuros < 0 ? iguais.findIndex(daConta) : comOsJuros
    if (dela >= 0) explicadas.add(iguais.splice(dela, 1)[0]!)
  }
  return explicadas
}

export function baixasAEspera<T extends Titulo>(titulo: T): BaixaAEspera<T>[] {
  const { lado, registro } = titulo
  const carimbos = carimbosDoTitulo(registro)
  // Sem rateio, o carimbo é do título inteiro.
  if (tituloCancelado(registro) || carimbos.some(({ rateio }) => !rateio)) return []
  const descricao = descricaoDoTitulo(titulo)
  const baixas = baixasDoTitulo(titulo).map((baixa, posicao) => ({ ...baixa, posicao }))
  // De duas iguais, a linha explica primeiro a que já diz a conta dela: a outra pode ter saído de outro banco.
  baixas.sort((a, b) => Number(!a.contaBancariaId) - Number(!b.contaBancariaId))
  const explicadas = baixasExplicadas(baixas, carimbos)
  return baixas.flatMap(baixa => {
    const { em, valorCentavos, contaBancariaId, posicao } = baixa
    if (explicadas.has(baixa) || valorCentavos <= 0) return []
    const [id, doEvento] = [registro.id, ehDosEventos(registro)]
    return [{ lado, id, descricao, valorCentavos, data: em.slice(0, 10), doEvento, titulo, posicao, contaBancariaId }]
  })
}

export const ehDeOutraConta = ({ contaBancariaId }: { contaBancariaId?: ContaId }, contaId: ContaId): boolean =>
  !!contaId && !!contaBancariaId && contaBancariaId !== contaId

/**
 * Quem lançou a baixa pode ter escolhido outro banco da casa. O que saiu de um caixa em dinheiro, ou se pagou com um cartão, está
 * nos movimentos deles, e não no extrato de outra conta.
 */
export function podeSerDaConta(contaId: ContaId, contas: readonly ContaFinanceira[]) {
  const bancos = new Set(
    contas.filter(uma => uma.ativo !== false && !ehCaixa(uma) && uma.tipo !== 'cartao').map(({ id }) => id),
  )
  return (baixa: Pick<BaixaAEspera, 'contaBancariaId'>): boolean =>
    !ehDeOutraConta(baixa, contaId) || bancos.has(baixa.contaBancariaId!)
}

/** Quem acha, para cada linha, as baixas do valor exato dela: uma de cada título, e primeiro as de quem ela nomeia. */
export function procuradorDeBaixas(
  baixas: readonly BaixaAEspera[],
  despesas: readonly Despesa[],
  deQuemANomeia?: DeQuemANomeia,
) {
  const doLado = (qual: LadoDoTitulo) => baixas.filter(({ lado }) => lado === qual)
  const agendas = { fatura: montarAgenda(doLado('fatura')), despesa: montarAgenda(doLado('despesa')) }
  const daPessoa = pixPelaPessoa(doLado('despesa'), despesas)
  return (linha: Pick<TransacaoDoExtrato, 'data' | 'valorCentavos' | 'memo'>): Achada<BaixaAEspera>[] => {
    if (!linha.valorCentavos) return []
    const dela = daPessoa(linha)
    if (dela.length) return dela.slice(0, MAIS_CANDIDATOS)
    const valorCentavos = Math.abs(linha.valorCentavos)
    const procura = { data: linha.data, valorCentavos, folga: 0, janelaDeDias: JANELA_DE_DIAS }
    return comOsNomeadosPrimeiro(
      serve => procurarNaAgenda(agendas[ladoDaLinha(linha)], { ...procura, serve }),
      () => deQuemANomeia?.(linha),
    )
  }
}
