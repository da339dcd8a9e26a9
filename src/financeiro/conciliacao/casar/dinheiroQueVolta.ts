/*
 * Recognises incoming money that is not a sale: a payment that came back, or a customer who paid
 * twice. Payments and receipts are first gathered from the stamps on the titles, from payments
 * still waiting for a bank line and from ignored lines, then grouped by amount. A line is tried
 * against an equal outflow, then against a supplier refund less a small fee, and last against
 * returned salaries and daily payments. Each hit becomes a message whose instructions depend on
 * how the payment was recorded, on its account and on whether the month is closed. Nothing is
 * undone here; the messages only tell the user what to do.
 */
import { competenciaFechada } from '@/data/calendario/competenciaFechada'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { CarimboDaConciliacao } from '@/data/lancamentos/conciliacao'
import { competenciaDaDespesa, type Despesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { limparDocumento } from '@/data/texto/documento'
import { pagouALinha } from '@/eventos/livros/diariasPorPagar'
import { mesmoFornecedor } from '../../fornecedores/mesmoFornecedor'
import { ehSalarioDaFolha } from '../linhas/folha'
import { documentoDoMemo, nomeiaNoTexto } from '../linhas/memo'
import { baixasAEspera, ehDeOutraConta } from './baixasAEspera'
import type { Livros } from './baixasDaLinha'
import { carimbosDoTitulo } from './carimbos'
import { procuradorDasDiariasDevolvidas } from './diariasDevolvidas'
import type { Divida } from './dividaDeQuemPagou'
import { provasDoIgnorado } from './jaFeitas'
import type { Recado } from './jaNosLivros'
import type { LinhaQueEntra } from './quemPagou'
import { pagoHaPouco, recadoDosSalariosQueVoltam } from './salariosQueVoltam'
import type { Titulo } from './tipos'
import { descricaoDaFatura, distanciaEmDias, ehDosEventos, JANELA_DE_DIAS, tituloCancelado, umaDespesa } from './titulo'

type Registro = Titulo['registro']

interface Passou<T> {
  titulo: T
  em: Dia
  valorCentavos: number
  contaId?: string | null
  /** Quem o pagou foi alguém, e não a linha: desfazê-la deixaria a conta paga. */
  aMao?: boolean
  /** Nenhuma linha do banco o explica ainda. */
  semLinha?: true
}

/** O que a linha levou ou trouxe, também por outros títulos. */
export const valorDaLinha = (titulo: Registro, { fitid, rateio }: CarimboDaConciliacao): number =>
  rateio?.totalCentavos ?? (titulo.criadoPelaLinha === fitid ? (titulo.valorPagoCentavos ?? 0) : 0)

/** O que as linhas do banco já levaram ou trouxeram, pelos carimbos delas. */
export function linhasDos<T extends Registro>(titulos: readonly T[]): Passou<T>[] {
  // A title gives one entry per stamp, so a bill paid in two parts appears twice. A stamp with no
  // rateio, on a title its line did not create, counts as 0 and so cannot equal the positive
  // amounts looked up later.
  return titulos
    .filter(titulo => !tituloCancelado(titulo))
    .flatMap(titulo =>
      carimbosDoTitulo(titulo).map(carimbo => ({
        titulo,
        em: carimbo.em,
        contaId: carimbo.contaId,
        valorCentavos: valorDaLinha(titulo, carimbo),
        aMao: !!carimbo.baixaEm,
      })),
    )
}

/** Se o banco diz, na linha, o nome ou o documento de quem a conta pagou. */
export function nomeiaQuemRecebeu(memo: string, { fornecedorNome, fornecedorDocumento, descricao }: Despesa): boolean {
  const documento = limparDocumento(fornecedorDocumento)
  // A supplier with no document skips this comparison and is judged by name alone, or by the
  // description when the name is empty too.
  const peloDocumento = !!documento && documentoDoMemo(memo)?.digitos === documento
  return peloDocumento || nomeiaNoTexto(fornecedorNome || descricao || '', memo)
}

/** "Em 05/05/2026 saíram R$ 900,00 para Malharia". */
export const quantoSaiu = ({ em, valorCentavos, titulo }: Passou<Despesa>): string =>
  `Em ${diaBr(em)} saíram ${formatarCentavos(valorCentavos)} para ${titulo.fornecedorNome || titulo.descricao}`

const DESFAZER_NA_CONTA = 'use "Desfazer o pagamento" na conta, e ignore as duas linhas.'

/** Enquanto a linha da saída estiver casada, a remessa não aceita que o dinheiro voltou. */
function comoDesfazerDiaria({ titulo, em, aMao, semLinha }: Passou<Despesa>, fechadoAte: string | null | undefined) {
  const naRemessa = (botao: string) => `use "${botao}", no detalhe da remessa, e ignore as duas linhas.`
  // Must come before the aMao check: a payment without a bank line carries both marks, and there
  // is no line to undo.
  if (semLinha) return naRemessa('O dinheiro voltou')
  if (aMao) return `desfaça aquela linha, ${naRemessa('O dinheiro voltou')}`
  const antes = `${competenciaFechada(em, fechadoAte) ? 'reabra o mês antes, ' : ''}desfaça aquela linha`
  return pagouALinha(titulo)
    ? `${antes} e ignore as duas: a diária volta à fila.`
    : `${antes}, ${naRemessa('Devolver à fila')}`
}

function comoDesfazer(saida: Passou<Despesa>, fechadoAte: string | null | undefined): string {
  const { titulo, em, aMao } = saida
  if (ehDosEventos(titulo)) return comoDesfazerDiaria(saida, fechadoAte)
  // Numa folha, "Desfazer o pagamento" levaria os de toda a gente.
  const daFolha = ehSalarioDaFolha(titulo)
  if (aMao)
    return daFolha
      ? 'desfaça aquela linha e ignore as duas: quando pagar de novo, a linha nova confirma essa parte da folha.'
      : DESFAZER_NA_CONTA
  const { criadoPelaLinha } = titulo
  // The month that matters differs. Undoing a line that created the expense cancels that expense,
  // so its own competência must be open; otherwise the date of the payment decides.
  if (!competenciaFechada(criadoPelaLinha ? competenciaDaDespesa(titulo) : em, fechadoAte))
    return criadoPelaLinha
      ? 'desfaça aquela linha, que cancela a despesa criada por ela, e ignore as duas.'
      : 'desfaça aquela linha e ignore as duas: a conta volta a ficar por pagar.'
  return daFolha || criadoPelaLinha ? 'reabra o mês antes, desfaça aquela linha e ignore as duas.' : DESFAZER_NA_CONTA
}

/** Quem devolve o que recebeu a mais demora, e pode descontar uma taxa. */
const DIAS_ATE_DEVOLVER = 20
const MAIOR_TAXA = 0.05

/** Quem reconhece, no que entra, o pagamento que voltou e o do cliente que pagou duas vezes: nenhum é venda. */
export function procuradorDoQueVolta(livros: Livros & { fechadoAte?: string | null }) {
  const { faturas, despesas, contaId, contas = [], fechadoAte } = livros
  const ehDesta = (saida: Passou<Despesa>) => !ehDeOutraConta({ contaBancariaId: saida.contaId }, contaId)
  function preparar() {
    const semLinha = despesas
      .flatMap(despesa => baixasAEspera(umaDespesa(despesa)))
      .map(({ titulo, data: em, valorCentavos, contaBancariaId }): Passou<Despesa> => {
        // Both marks go together: somebody recorded the payment, and no bank line confirms it yet.
        const aMao = { aMao: true, semLinha: true } as const
        return { titulo: titulo.registro, em, valorCentavos, contaId: contaBancariaId, ...aMao }
      })
    const todas = [...linhasDos(despesas), ...semLinha]
    // Equal amounts are sought only in this account, but suppliers are kept from every account,
    // since a refund may arrive in a different one. Daily payments and payroll stay out of the
    // supplier list. Ignored lines of this account are sorted first, so the find in comoResolver
    // meets them before those of other accounts.
    return {
      saidas: agruparPor(todas.filter(ehDesta), um => um.valorCentavos),
      aFornecedores: todas.filter(({ titulo }) => !ehDosEventos(titulo) && !ehSalarioDaFolha(titulo)),
      ignoradas: contas
        .flatMap(conta => provasDoIgnorado(conta).map(({ data: em, valorCentavos }) => ({ em, valorCentavos, conta })))
        .sort((a, b) => Number(b.conta.id === contaId) - Number(a.conta.id === contaId)),
      recebidas: agruparPor(linhasDos(faturas), um => um.valorCentavos),
    }
  }
  // Filled at the first positive line and reused after that. The helpers below read it with "!",
  // so they may run only once the returned function has filled it.
  let preparado: ReturnType<typeof preparar> | undefined

  /** De quem o banco nomeia, ainda que tenha recebido por outra conta da casa. */
  const devolvidoPor = ({ data, valorCentavos, memo }: LinhaQueEntra) =>
    preparado!.aFornecedores
      .filter(saida => {
        const taxa = saida.valorCentavos - valorCentavos
        // The fee may be zero, which lets an equal refund of a payment from another account
        // through. For 900.00 paid, 855.00 back is a fee of 45.00, exactly 5%, and fits; 854.99
        // does not, nor does more than was paid.
        const cabe = taxa >= 0 && taxa <= saida.valorCentavos * MAIOR_TAXA
        return cabe && pagoHaPouco(saida, data, DIAS_ATE_DEVOLVER) && nomeiaQuemRecebeu(memo, saida.titulo)
      })
      .sort((a, b) => Number(ehDesta(b)) - Number(ehDesta(a)) || a.valorCentavos - b.valorCentavos)[0]

  /** Cada empresa do grupo lançou a mesma conta, e pagou a sua. */
  const temGemea = ({ titulo, em, valorCentavos }: Passou<Despesa>) =>
    !titulo.criadoPelaLinha &&
    preparado!.aFornecedores.some(
      um =>
        um.valorCentavos === valorCentavos &&
        um.titulo.id !== titulo.id &&
        distanciaEmDias(um.em, em) <= JANELA_DE_DIAS &&
        mesmoFornecedor(um.titulo, titulo),
    )

  function comoResolver(saiu: Passou<Despesa>, data: Dia, voltou: string): string {
    // A conta pagou-se duas vezes: só se desfaz o pagamento que voltou, senão ela seria paga a terceira.
    const ignorada = ehDosEventos(saiu.titulo)
      ? undefined
      : preparado!.ignoradas.find(
          um => um.valorCentavos === -saiu.valorCentavos && pagoHaPouco(um, data, DIAS_ATE_DEVOLVER),
        )
    // An equal outflow that was ignored may be the one that came back, and then both lines can be
    // ignored with the bill left paid. Undoing the recorded payment is offered as the alternative
    // only when it left from this account.
    if (ignorada && (ignorada.conta.id === contaId || !ehDesta(saiu))) {
      const senao = ehDesta(saiu) ? ` Senão, ${comoDesfazer(saiu, fechadoAte)}` : ''
      return `, e outra saída igual foi ignorada. Se foi essa que ${voltou}, ignore também esta linha.${senao}`
    }
    if (!ehDesta(saiu))
      return ` por outra conta. Se a conta se pagou duas vezes, e o segundo pagamento ${voltou}, ignore esta linha e a dele.`
    // Past the two returns above, the payment is from this account and an ignored line, if there
    // is one, belongs to another. That line becomes the bill's real payment once this one is
    // undone.
    const depois = ignorada
      ? ` Depois desfaça a saída igual que se ignorou em ${ignorada.conta.apelido}, e case-a com esta conta.`
      : temGemea(saiu)
        ? ' Se ela estava lançada duas vezes, exclua-a depois.'
        : ''
    return `. Se foi este dinheiro que ${voltou}, ${comoDesfazer(saiu, fechadoAte)}${depois}`
  }

  function recadoDaSaida(saiu: Passou<Despesa>, { data, valorCentavos }: LinhaQueEntra): string {
    // Above zero only for a supplier refund, because the other search asks for equal amounts. With
    // 900.00 out and 880.00 in, the message says 20.00 less came back and asks for that fee as a
    // separate expense.
    const taxa = saiu.valorCentavos - valorCentavos
    if (!taxa) return `${quantoSaiu(saiu)}${comoResolver(saiu, data, 'voltou')}`
    const aMenos = comoResolver(saiu, data, `voltou, com ${formatarCentavos(taxa)} a menos`)
    return `${quantoSaiu(saiu)}${aMenos} O que descontaram é uma despesa: lance-a à parte.`
  }

  const salariosQueVoltam = recadoDosSalariosQueVoltam(livros)
  const diariasDevolvidas = procuradorDasDiariasDevolvidas(livros)

  return (linha: LinhaQueEntra, temTitulo: boolean, { pagouDeNovo }: Pick<Divida, 'pagouDeNovo'>): Recado[] => {
    const { data, valorCentavos } = linha
    if (valorCentavos <= 0) return []
    preparado ??= preparar()
    const pouco = (um: { em: Dia }) => pagoHaPouco(um, data)
    // An equal amount counts even when the line already has a title to match, as the two readings
    // compete. The looser search with a fee runs only without a title, so that a plain receipt is
    // not taken for a refund. Of several equal outflows the last in the group is used.
    const saiu =
      preparado.saidas.get(valorCentavos)?.filter(pouco).at(-1) ?? (temTitulo ? undefined : devolvidoPor(linha))
    const recebida = preparado.recebidas.get(valorCentavos)?.find(um => pouco(um) && pagouDeNovo(um.titulo))
    // The weaker guesses come only when nothing else explains the line, salaries before daily
    // payments.
    if (!saiu && !recebida && !temTitulo) {
      const daFolha = salariosQueVoltam(linha)
      return daFolha.length ? daFolha : diariasDevolvidas(linha)
    }
    return [
      ...(saiu
        ? [
            {
              texto: recadoDaSaida(saiu, linha),
              ...(ehSalarioDaFolha(saiu.titulo) && { salariosQueVoltaram: [valorCentavos] }),
            },
          ]
        : []),
      ...(recebida
        ? [
            {
              texto: `A ${descricaoDaFatura(recebida.titulo).replace('Fatura', 'fatura')} já foi recebida em ${diaBr(recebida.em)}. Se o cliente pagou duas vezes, ignore esta linha e, quando devolver, também a da saída.`,
              pedeUmOlhar: true as const,
            },
          ]
        : []),
    ]
  }
}
