import { agruparPor } from '@/data/empresa/agruparPor'
import { type Candidato, MAIS_CANDIDATOS, montarAgenda, type Oferta, procurarNaAgenda } from './agendaDeTitulos'
import { carimbar, carimbosDoTitulo, novoCarimbo, temCarimboDaLinha } from './carimbos'
import { pixPelaPessoa } from './pixDaPessoa'
import type { LadoDoTitulo, Titulo, Titulos, TransacaoDoExtrato } from './tipos'
import {
  BAIXAS_DO_LADO,
  baixasDoTitulo,
  descricaoDoTitulo,
  JANELA_DE_DIAS,
  ladoDaLinha,
  type MudancaDoTitulo,
  tituloCancelado,
} from './titulo'

type ContaId = string | null | undefined

interface BaixaAEspera extends Oferta {
  posicao: number
  semConta: boolean
}

/** As baixas lançadas à mão, nesta conta ou em nenhuma, que nenhuma linha explica ainda. */
function baixasSemCarimbo(lado: LadoDoTitulo, titulo: Titulo, contaId: ContaId): BaixaAEspera[] {
  const carimbos = carimbosDoTitulo(titulo)
  // Sem rateio, o carimbo é do título inteiro.
  if (tituloCancelado(titulo) || carimbos.some(({ rateio }) => !rateio)) return []
  const explicadas = agruparPor(carimbos, ({ em, baixaEm, rateio }) => `${baixaEm ?? em}:${rateio!.parteCentavos}`)
  // De duas iguais, a linha explica primeiro a que já diz a conta dela: a outra pode ter saído de outro banco.
  const baixas = baixasDoTitulo(lado, titulo).map((baixa, posicao) => ({ ...baixa, posicao }))
  baixas.sort((a, b) => Number(!a.contaBancariaId) - Number(!b.contaBancariaId))
  return baixas.flatMap(({ em, valorCentavos, contaBancariaId, posicao }) => {
    const data = em.slice(0, 10)
    const iguais = explicadas.get(`${data}:${valorCentavos}`) ?? []
    const dela = iguais.findIndex(um => !um.contaId || !contaBancariaId || um.contaId === contaBancariaId)
    if (dela >= 0) iguais.splice(dela, 1)
    if (dela >= 0 || (contaId && contaBancariaId && contaBancariaId !== contaId)) return []
    const semConta = !contaBancariaId
    const descricao = descricaoDoTitulo(lado, titulo)
    return [{ lado, id: titulo.id, descricao, valorCentavos, data, posicao, semConta }]
  })
}

/** Por linha, o que já foi pago ou recebido com aquele valor exato; `data` é o dia da baixa. */
export function baixasAConfirmar(
  pedido: Titulos & { transacoes: readonly TransacaoDoExtrato[]; contaId: ContaId },
): Map<string, Candidato[]> {
  const baixasDe = (lado: LadoDoTitulo, titulos: readonly Titulo[]) =>
    titulos.flatMap(titulo => baixasSemCarimbo(lado, titulo, pedido.contaId))
  const pagas = baixasDe('despesa', pedido.despesas)
  const agendas = { fatura: montarAgenda(baixasDe('fatura', pedido.faturas)), despesa: montarAgenda(pagas) }
  const daPessoa = pixPelaPessoa(pagas, pedido.despesas)
  const porLinha = new Map<string, Candidato[]>()
  for (const transacao of pedido.transacoes) {
    const dela = daPessoa(transacao)
    if (dela.length) {
      porLinha.set(transacao.fitid, dela.slice(0, MAIS_CANDIDATOS))
      continue
    }
    const procura = { ...transacao, valorCentavos: Math.abs(transacao.valorCentavos) }
    const achadas = procurarNaAgenda(agendas[ladoDaLinha(transacao)], {
      ...procura,
      folga: 0,
      janelaDeDias: JANELA_DE_DIAS,
    }).filter(({ id }, i, todas) => todas.findIndex(outra => outra.id === id) === i)
    if (achadas.length && transacao.valorCentavos) porLinha.set(transacao.fitid, achadas)
  }
  return porLinha
}

/** A baixa sem conta passa a ser da conta da linha. O título só a leva quando nenhuma outra baixa fica sem a sua. */
function comAContaDaLinha(lado: LadoDoTitulo, titulo: Titulo, posicao: number, contaBancariaId: string) {
  const antes = baixasDoTitulo(lado, titulo)
  const baixas = antes.with(posicao, { ...antes[posicao]!, contaBancariaId })
  const todasTem = baixas.every(baixa => baixa.contaBancariaId)
  return { [BAIXAS_DO_LADO[lado]]: baixas, ...(todasTem && { contaBancariaId: baixas.at(-1)!.contaBancariaId! }) }
}

/** O dinheiro já estava lançado: a linha carimba, e diz a conta a quem não a tinha. */
export function carimboDaConfirmacao(pedido: {
  titulo: Titulo
  lado: LadoDoTitulo
  transacao: TransacaoDoExtrato
  contaId: ContaId
}): { patch: MudancaDoTitulo | null; recusa: string | null; aviso: string | null } {
  const { titulo, lado, transacao, contaId } = pedido
  const descricao = descricaoDoTitulo(lado, titulo)
  const total = Math.abs(transacao.valorCentavos)
  const recusar = (recusa: string) => ({ patch: null, recusa, aviso: null })
  if (temCarimboDaLinha(titulo, transacao.fitid, contaId)) return recusar(`${descricao} já está casado com esta linha.`)
  const aEspera = baixasSemCarimbo(lado, titulo, contaId)
  const [baixa] = procurarNaAgenda(montarAgenda(aEspera), {
    data: transacao.data,
    valorCentavos: total,
    folga: 0,
    janelaDeDias: JANELA_DE_DIAS,
  })
  if (!baixa || lado !== ladoDaLinha(transacao))
    return recusar(`${descricao} não tem mais uma baixa deste valor à espera do banco — a tela foi atualizada.`)
  const rateio = { titulos: 1, totalCentavos: total, parteCentavos: total }
  const dela = aEspera.find(uma => uma.data === baixa.data && uma.valorCentavos === total)
  const semConta = dela?.semConta && dela
  const antes = contaId && semConta && { antes: { contaBancariaId: titulo.contaBancariaId ?? null } }
  const carimbo = { ...novoCarimbo(transacao, contaId), rateio, baixaEm: baixa.data, ...antes }
  const { campos, aviso, recusa } = carimbar(titulo, carimbo, descricao)
  if (recusa) return recusar(recusa)
  const daConta = contaId && semConta && comAContaDaLinha(lado, titulo, semConta.posicao, contaId)
  return { patch: { ...campos, ...daConta }, recusa: null, aviso }
}
