/*
 * Splits the open balance of the invoices into bars by how late they are. receberPorIdade does the
 * calculation in one memoized step, and the card adds the totals, the notes and the paging.
 * Forecast invoices are counted for a footer note, not added as a value. Nothing is rendered when
 * the open balance is zero.
 */
import { Hourglass } from 'lucide-react'
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { faturaEmAberto, faturaPrevista } from '@/data/empresa/faturas'
import { somaDe } from '@/data/empresa/somaDe'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { BarrasHorizontais } from '@/data/ui/graficos/BarrasHorizontais'
import type { TomDoGrafico } from '@/data/ui/graficos/estiloDoGrafico'
import {
  type FaixaDeIdade,
  faixaDeIdade,
  faixasDeIdade,
  faturaVencida,
  rotulosDaIdade,
} from '@/faturamento/fatura/vencimento'
import { saldoEmAbertoDaFatura } from '@/faturamento/retencoes/retencoesNaBaixa'
import type { Fatura } from '@/faturamento/tipos'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { EmPaginas } from '../../quadro/moldura/EmPaginas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { atalhoDoReceber, notaDasFaturasDosEventos } from './notaDosEventos'
import { notaSemEmpresa } from './notaSemEmpresa'
import { TODOS_OS_ABERTOS, useLancamentosDoCaixa } from './useLancamentosDoCaixa'

const TITULO = 'A receber por idade do atraso'

/**
 * The Record type demands a tone for every age range, so a new range does not compile until it is
 * given one here. Ranges without a usable date stay neutral, as their delay is unknown.
 */
const TONS: Readonly<Record<FaixaDeIdade, TomDoGrafico>> = {
  a_vencer: 'bom',
  d1_15: 'atencao',
  d16_30: 'atencao',
  d31_60: 'ruim',
  d60_mais: 'ruim',
  sem_data: 'neutro',
  data_ilegivel: 'neutro',
}

/**
 * Both totals and the bars use the same balance function over the same open invoices, so they can
 * be compared. With 10_000 open in d31_60 and 5_000 in a_vencer, total is 15_000, vencido is
 * 10_000 and two bars remain.
 */
function receberPorIdade(faturas: readonly Fatura[], hoje: Dia) {
  const emAberto = faturas.filter(faturaEmAberto)
  const porFaixa = agruparPor(emAberto, fatura => faixaDeIdade(fatura, hoje))
  // Bars follow the order of faixasDeIdade, not the order of the invoices. A range with no
  // invoices sums an empty list to 0 and is then dropped.
  return {
    total: somaDe(emAberto, saldoEmAbertoDaFatura),
    vencido: somaDe(
      emAberto.filter(fatura => faturaVencida(fatura, hoje)),
      saldoEmAbertoDaFatura,
    ),
    previstas: faturas.filter(faturaPrevista).length,
    barras: faixasDeIdade
      .map(faixa => ({
        rotulo: rotulosDaIdade[faixa],
        valor: somaDe(porFaixa.get(faixa) ?? [], saldoEmAbertoDaFatura),
        tom: TONS[faixa],
      }))
      .filter(({ valor }) => valor > 0),
  }
}

export function CartaoReceberPorIdade() {
  const { hoje, estilo, empresaDoRecorte, contratos } = usePainel()
  const lancamentos = useLancamentosDoCaixa()
  const { faturas } = lancamentos
  // Runs before the loading check because it is a hook; its result is used only after that check.
  const { total, vencido, previstas, barras } = useMemo(() => receberPorIdade(faturas, hoje), [faturas, hoje])
  if (lancamentos.erro || lancamentos.carregando)
    return (
      <CartaoSemLeitura
        titulo={TITULO}
        icone={<Hourglass />}
        leitura={lancamentos}
        motivo="Não consegui ler as faturas agora — o número não aparece para não mostrar zero no lugar do que existe."
      />
    )
  // Forecast invoices alone do not keep the card up, since they are not in total.
  if (!total) return null
  const foraDaConta = previstas
    ? ` · ${pluralizar(previstas, 'prevista', 'previstas')} fora da conta (ainda não emitidas)`
    : ''
  // The scale comes from every bar and not from the visible page, so lengths mean the same on each
  // page. The link is chosen from the open invoices alone, so a settled one cannot influence it.
  return (
    <MolduraDoCartao
      titulo={TITULO}
      icone={<Hourglass />}
      tom={vencido ? 'atencao' : 'neutro'}
      rodape={`${formatarCentavos(total)} em aberto · ${formatarCentavos(vencido)} já vencido · ${TODOS_OS_ABERTOS}${notaDasFaturasDosEventos(faturas, saldoEmAbertoDaFatura)}${foraDaConta}${notaSemEmpresa({ empresaSelecionada: empresaDoRecorte, faturas, contratos })}`}
      atalho={atalhoDoReceber(faturas.filter(faturaEmAberto), 'abrir as faturas')}
    >
      <EmPaginas itens={barras}>
        {aVista => (
          <BarrasHorizontais
            estilo={estilo}
            maximo={Math.max(...barras.map(({ valor }) => valor))}
            formatar={formatarCentavos}
            linhas={aVista}
          />
        )}
      </EmPaginas>
    </MolduraDoCartao>
  )
}
