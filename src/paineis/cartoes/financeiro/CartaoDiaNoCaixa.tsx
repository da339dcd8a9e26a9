/*
 * Lays out the day's cash: the balance now, what comes in, what goes out and the figure the day
 * closes at. The balance and the open entries come from two separate readings, which must both be
 * ready before the closing is computed. Where the balance or part of the income is unknown, the
 * reason takes the place of the closing figure and the other rows remain.
 */
import { Scale } from 'lucide-react'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useAuth } from '@/sessao/contexto'
import type { Ator } from '@/sessao/permissoes/ator'
import { limitesDe } from '@/sessao/permissoes/limites'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { EmPaginas } from '../../quadro/moldura/EmPaginas'
import { LinhaDoCartao, MotivoDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { fechamentoDiario } from './lancamentos'
import { TODOS_OS_ABERTOS, useLancamentosDoCaixa } from './useLancamentosDoCaixa'
import { notaSemSaldo, SEM_SALDO_NENHUM, useSaldoEmCaixa } from './useSaldoEmCaixa'

const TITULO = 'O dia no caixa'

/** Com meio saldo, ou meia receita, o dia fecharia num número falso. */
function porQueNaoFecha(contas: number, ator: Ator | null): string {
  // Having no account comes first, as it leaves nothing to start from whatever the person may see.
  // Any text returned here makes the card withhold the closing figure.
  if (!contas) return `${SEM_SALDO_NENHUM}: não se sabe com quanto o dia fecha.`
  return ator && limitesDe(ator).clientes.length
    ? 'Seu acesso vê só alguns clientes: falta aqui o que os outros pagam, e não se diz com quanto o dia fecha.'
    : ''
}

export function CartaoDiaNoCaixa() {
  const { saldo, contas, ...doSaldo } = useSaldoEmCaixa()
  const { pagar, receber, ...lancamentos } = useLancamentosDoCaixa()
  const { ator } = useAuth()
  // One error is enough to stop the card, and the balance's is reported first when both fail.
  const leitura = {
    erro: doSaldo.erro ?? lancamentos.erro,
    carregando: doSaldo.carregando || lancamentos.carregando,
  }
  if (leitura.erro || leitura.carregando)
    return (
      <CartaoSemLeitura
        titulo={TITULO}
        icone={<Scale />}
        leitura={leitura}
        motivo="não consegui ler contas, faturas ou despesas agora"
      />
    )
  // With at least one account the card stays even on a day without movement, since the balance is
  // already an answer; without accounts, something due today has to justify it.
  if (!contas && !pagar.hoje.quantos && !receber.hoje.quantos) return null
  const dia = fechamentoDiario(saldo.totalCentavos, pagar, receber)
  const naoFecha = porQueNaoFecha(contas, ator)
  const semVencido = naoFecha ? 'neutro' : 'bom'
  // A negative closing counts only when it can be trusted to be complete. Closing at -500 gives
  // 'ruim', even with overdue bills; if the closing is withheld, the same day gives 'atencao' when
  // something is overdue and 'neutro' otherwise, never 'bom'.
  const tom = !naoFecha && dia.fechaODiaCentavos < 0 ? 'ruim' : dia.pagarVencidoCentavos > 0 ? 'atencao' : semVencido
  // Rows that do not apply are false and are filtered out before paging, so they take no room on a
  // page.
  const linhas = [
    contas > 0 && (
      <LinhaDoCartao key="saldo">
        Saldo agora <b>{formatarCentavos(dia.saldoAgoraCentavos)}</b>
      </LinhaDoCartao>
    ),
    <LinhaDoCartao key="entra" tom="bom">
      Entra hoje <b>+ {formatarCentavos(dia.entraHojeCentavos)}</b>
    </LinhaDoCartao>,
    <LinhaDoCartao key="sai" tom="ruim">
      Sai hoje <b>− {formatarCentavos(dia.saiHojeCentavos)}</b>
    </LinhaDoCartao>,
    naoFecha ? (
      <MotivoDoCartao key="fecha">{naoFecha}</MotivoDoCartao>
    ) : (
      <LinhaDoCartao key="fecha" tom={tom}>
        Fecha o dia em <b>{formatarCentavos(dia.fechaODiaCentavos)}</b>
      </LinhaDoCartao>
    ),
    dia.pagarVencidoCentavos > 0 && (
      <LinhaDoCartao key="vencido" tom="atencao">
        <TextoApagado>E há </TextoApagado>
        <b>{formatarCentavos(dia.pagarVencidoCentavos)}</b>
        <TextoApagado> a pagar já vencido</TextoApagado>
      </LinhaDoCartao>
    ),
  ].filter(Boolean)
  const deFora = notaSemSaldo(saldo.semSaldo)
  return (
    <MolduraDoCartao
      titulo={TITULO}
      icone={<Scale />}
      tom={tom}
      rodape={`saldo conciliado + contas lançadas para hoje · ${TODOS_OS_ABERTOS}${deFora && ` · ${deFora}`}`}
      atalho={{ para: '/app/tesouraria', texto: 'abrir o fluxo de caixa' }}
    >
      <EmPaginas itens={linhas}>{aVista => aVista}</EmPaginas>
    </MolduraDoCartao>
  )
}
