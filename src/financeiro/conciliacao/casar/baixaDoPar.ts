/*
 * Matches one bank line to one title and settles it in full, or refuses with a message. The open
 * balance is read first, the refusals are checked against it, and the gap between balance and line
 * becomes discount or charges. The result is a patch holding the settlement, the stamp and the
 * earlier values needed to undo it.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { paraCentavos } from '@/faturamento/fatura/leitura'
import { carimbar, novoCarimbo, temCarimboDaLinha } from './carimbos'
import type { Titulo, TransacaoDoExtrato } from './tipos'
import {
  comMudanca,
  emAbertoNoDia,
  emAbertoPelaNota,
  fechaOTitulo,
  type MudancaDoTitulo,
  recusaDoTitulo,
  registrarBaixa,
  saldoNaLinha,
} from './titulo'

interface Par {
  titulo: Titulo
  transacao: TransacaoDoExtrato
  contaId: string | null
  descricao: string
}

interface BaixaDoPar {
  patch: MudancaDoTitulo | null
  recusa: string | null
  diferencaCentavos: number
  aviso: string | null
}

// As listas não se guardam: desfazer tira delas só a baixa da linha, e as outras podem ter mudado.
const FORA_DO_ANTES = ['pagamentos', 'recebimentos', 'retencoesNoPagamento']

/**
 * The order decides the message: a title this same line already settled would also have nothing
 * open, so the stamp is checked before the balance.
 */
function recusaDoPar({ titulo, transacao, contaId, descricao }: Par, emAberto: number): string | null {
  const valor = Math.abs(transacao.valorCentavos)
  const doTitulo = recusaDoTitulo(titulo, descricao)
  if (doTitulo) return doTitulo
  if (temCarimboDaLinha(titulo.registro, transacao, contaId))
    return `O título ${descricao} já está casado com esta linha.`
  if (emAberto <= 0)
    return `O título ${descricao} já foi baixado${titulo.registro.conciliacao ? ' por outra linha do extrato' : ''} — escolha outro título ou use "este pagamento cobre mais de um lançamento".`
  return fechaOTitulo(titulo, emAberto, transacao)
    ? null
    : `${descricao} agora tem ${formatarCentavos(emAberto)} em aberto — o lançamento de ${formatarCentavos(valor)} não fecha com ele (alguém lançou um pagamento depois que a tela abriu). Confira e escolha de novo; para pagamento parcial, use "conciliar uma parte".`
}

/** Uma linha quita um título: o pouco que falta vira desconto, e o pouco que sobra, juros. */
export function baixaDoPar(par: Par): BaixaDoPar {
  const { titulo, transacao, contaId, descricao } = par
  const { lado, registro } = titulo
  const recusar = (recusa: string) => ({ patch: null, recusa, diferencaCentavos: 0, aviso: null })
  const valorCentavos = Math.abs(transacao.valorCentavos)
  const saldos = { pelaNota: emAbertoPelaNota(titulo), noDia: emAbertoNoDia(titulo, transacao.data) }
  // An invoice may be matched by either of its two balances, and the flag tells the settlement
  // which one was used; an expense has only the balance of the day.
  const { emAberto, comoNaNota } =
    lado === 'fatura' ? saldoNaLinha(registro, saldos, transacao) : { emAberto: saldos.noDia, comoNaNota: false }
  const impedimento = recusaDoPar(par, emAberto)
  if (impedimento) return recusar(impedimento)

  // With 10000 open, a line of 9990 gives 10, added to any discount already there; a line of 10050
  // gives -50, recorded as 50 of charges.
  const diferenca = emAberto - valorCentavos
  const desconto = diferenca > 0 && { descontoCentavos: paraCentavos(registro.descontoCentavos) + diferenca }
  const baixa = {
    em: transacao.data,
    valorCentavos,
    contaBancariaId: contaId,
    encargosCentavos: Math.max(0, -diferenca),
  }
  // The discount is applied to the title before settling; without it, a line slightly short would
  // leave a remainder and be refused just below.
  const { patch, quitou } = registrarBaixa(comMudanca(titulo, { ...desconto }), baixa, comoNaNota)
  if (!quitou) return recusar(`${descricao}: o lançamento não fecha o título — use "conciliar uma parte".`)

  const mudancas = { ...patch, ...desconto }
  // Keeps the old value of each field the settlement changes, with null for one that was not set,
  // so that undoing can put it back.
  const antes = Object.keys(mudancas)
    .filter(campo => !FORA_DO_ANTES.includes(campo))
    .map(campo => [campo, registro[campo as keyof typeof registro] ?? null])
  const ajuste = diferenca !== 0 && { ajusteCentavos: diferenca }
  const rateio = { titulos: 1, totalCentavos: valorCentavos, parteCentavos: valorCentavos, ...ajuste }
  const carimbo = { ...novoCarimbo(registro, transacao, contaId), rateio, antes: Object.fromEntries(antes) }
  const { campos, aviso, recusa } = carimbar(registro, carimbo, descricao)
  return recusa ? recusar(recusa) : { patch: { ...mudancas, ...campos }, recusa, diferencaCentavos: diferenca, aviso }
}
