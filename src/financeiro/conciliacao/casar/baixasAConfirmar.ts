import { agruparPor } from '@/data/empresa/agruparPor'
import { type Candidato, montarAgenda, type Oferta, procurarNaAgenda } from './agendaDeTitulos'
import { carimbar, carimbosDoTitulo, novoCarimbo, temCarimboDaLinha } from './carimbos'
import type { LadoDoTitulo, Titulo, Titulos, TransacaoDoExtrato } from './tipos'
import {
  baixasDoTitulo,
  descricaoDoTitulo,
  JANELA_DE_DIAS,
  ladoDaLinha,
  type MudancaDoTitulo,
  tituloCancelado,
} from './titulo'

type ContaId = string | null | undefined

/** As baixas lançadas à mão, nesta conta ou em nenhuma, que nenhuma linha explica ainda. */
function baixasSemCarimbo(lado: LadoDoTitulo, titulo: Titulo, contaId: ContaId): Oferta[] {
  const carimbos = carimbosDoTitulo(titulo)
  // Sem rateio, o carimbo é do título inteiro.
  if (tituloCancelado(titulo) || carimbos.some(({ rateio }) => !rateio)) return []
  const explicadas = agruparPor(carimbos, ({ em, baixaEm, rateio }) => `${baixaEm ?? em}:${rateio!.parteCentavos}`)
  return baixasDoTitulo(lado, titulo).flatMap(({ em, valorCentavos, contaBancariaId }) => {
    const data = em.slice(0, 10)
    const iguais = explicadas.get(`${data}:${valorCentavos}`) ?? []
    const dela = iguais.findIndex(um => !um.contaId || !contaBancariaId || um.contaId === contaBancariaId)
    if (dela >= 0) iguais.splice(dela, 1)
    if (dela >= 0 || (contaId && contaBancariaId && contaBancariaId !== contaId)) return []
    return [{ lado, id: titulo.id, descricao: descricaoDoTitulo(lado, titulo), valorCentavos, data }]
  })
}

/** Por linha, o que já foi pago ou recebido com aquele valor exato; `data` é o dia da baixa. */
export function baixasAConfirmar(
  pedido: Titulos & { transacoes: readonly TransacaoDoExtrato[]; contaId: ContaId },
): Map<string, Candidato[]> {
  const agendaDe = (lado: LadoDoTitulo, titulos: readonly Titulo[]) =>
    montarAgenda(titulos.flatMap(titulo => baixasSemCarimbo(lado, titulo, pedido.contaId)))
  const agendas = { fatura: agendaDe('fatura', pedido.faturas), despesa: agendaDe('despesa', pedido.despesas) }
  const porLinha = new Map<string, Candidato[]>()
  for (const transacao of pedido.transacoes) {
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

/** O dinheiro já estava lançado: a linha só carimba. */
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
  const [baixa] = procurarNaAgenda(montarAgenda(baixasSemCarimbo(lado, titulo, contaId)), {
    data: transacao.data,
    valorCentavos: total,
    folga: 0,
    janelaDeDias: JANELA_DE_DIAS,
  })
  if (!baixa || lado !== ladoDaLinha(transacao))
    return recusar(`${descricao} não tem mais uma baixa deste valor à espera do banco — a tela foi atualizada.`)
  const rateio = { titulos: 1, totalCentavos: total, parteCentavos: total }
  const carimbo = { ...novoCarimbo(transacao, contaId), rateio, baixaEm: baixa.data }
  const { campos, aviso, recusa } = carimbar(titulo, carimbo, descricao)
  return recusa ? recusar(recusa) : { patch: campos, recusa: null, aviso }
}
