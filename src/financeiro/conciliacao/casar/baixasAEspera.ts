import { agruparPor } from '@/data/empresa/agruparPor'
import { type ContaFinanceira, ehCaixa } from '../../contas/tipos'
import type { Despesa } from '../../despesa'
import { type Achada, MAIS_CANDIDATOS, montarAgenda, type Oferta, procurarNaAgenda } from './agendaDeTitulos'
import { carimbosDoTitulo } from './carimbos'
import { pixPelaPessoa } from './pixDaPessoa'
import type { LadoDoTitulo, Titulo, TransacaoDoExtrato } from './tipos'
import { baixasDoTitulo, descricaoDoTitulo, ehDosEventos, JANELA_DE_DIAS, ladoDaLinha, tituloCancelado } from './titulo'

type ContaId = string | null | undefined

/** Uma baixa lançada à mão que nenhuma linha do banco explica ainda; `data` é o dia dela. */
export interface BaixaAEspera extends Oferta {
  titulo: Titulo
  posicao: number
  contaBancariaId: ContaId
}

export function baixasAEspera(lado: LadoDoTitulo, titulo: Titulo): BaixaAEspera[] {
  const carimbos = carimbosDoTitulo(titulo)
  // Sem rateio, o carimbo é do título inteiro.
  if (tituloCancelado(titulo) || carimbos.some(({ rateio }) => !rateio)) return []
  const explicadas = agruparPor(carimbos, ({ em, baixaEm, rateio }) => `${baixaEm ?? em}:${rateio!.parteCentavos}`)
  // De duas iguais, a linha explica primeiro a que já diz a conta dela: a outra pode ter saído de outro banco.
  const descricao = descricaoDoTitulo(lado, titulo)
  const baixas = baixasDoTitulo(lado, titulo).map((baixa, posicao) => ({ ...baixa, posicao }))
  baixas.sort((a, b) => Number(!a.contaBancariaId) - Number(!b.contaBancariaId))
  return baixas.flatMap(({ em, valorCentavos, contaBancariaId, posicao }) => {
    const data = em.slice(0, 10)
    const iguais = explicadas.get(`${data}:${valorCentavos}`) ?? []
    const dela = iguais.findIndex(um => !um.contaId || !contaBancariaId || um.contaId === contaBancariaId)
    if (dela >= 0) iguais.splice(dela, 1)
    if (dela >= 0 || valorCentavos <= 0) return []
    const [id, doEvento] = [titulo.id, ehDosEventos(titulo)]
    return [{ lado, id, descricao, valorCentavos, data, doEvento, titulo, posicao, contaBancariaId }]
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

/** Quem acha, para cada linha, as baixas do valor exato dela: uma de cada título. */
export function procuradorDeBaixas(baixas: readonly BaixaAEspera[], despesas: readonly Despesa[]) {
  const doLado = (qual: LadoDoTitulo) => baixas.filter(({ lado }) => lado === qual)
  const agendas = { fatura: montarAgenda(doLado('fatura')), despesa: montarAgenda(doLado('despesa')) }
  const daPessoa = pixPelaPessoa(doLado('despesa'), despesas)
  return (linha: Pick<TransacaoDoExtrato, 'data' | 'valorCentavos' | 'memo'>): Achada<BaixaAEspera>[] => {
    if (!linha.valorCentavos) return []
    const dela = daPessoa(linha)
    if (dela.length) return dela.slice(0, MAIS_CANDIDATOS)
    const valorCentavos = Math.abs(linha.valorCentavos)
    const procura = { data: linha.data, valorCentavos, folga: 0, janelaDeDias: JANELA_DE_DIAS }
    return procurarNaAgenda(agendas[ladoDaLinha(linha)], procura).filter(
      ({ oferta }, i, todas) => todas.findIndex(outra => outra.oferta.id === oferta.id) === i,
    )
  }
}
