import { Hourglass } from 'lucide-react'
import { faturaPrevista } from '@/data/empresa/faturas'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { BarrasHorizontais } from '@/data/ui/graficos/BarrasHorizontais'
import type { TomDoGrafico } from '@/data/ui/graficos/estiloDoGrafico'
import { saldoEmAbertoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import {
  type FaixaDeIdade,
  faixaDeIdade,
  faixasDeIdade,
  faturaVencida,
  rotulosDaIdade,
} from '@/faturamento/fatura/vencimento'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { notaSemEmpresa } from './notaSemEmpresa'
import { TODOS_OS_ABERTOS, useLancamentosDoCaixa } from './useLancamentosDoCaixa'

const TITULO = 'A receber por idade do atraso'

const TONS: Readonly<Record<FaixaDeIdade, TomDoGrafico>> = {
  a_vencer: 'bom',
  d1_15: 'atencao',
  d16_30: 'atencao',
  d31_60: 'ruim',
  d60_mais: 'ruim',
  sem_data: 'neutro',
  data_ilegivel: 'neutro',
}

export function CartaoReceberPorIdade() {
  const { hoje, estilo, empresaDoRecorte, contratos } = usePainel()
  const lancamentos = useLancamentosDoCaixa()
  if (lancamentos.erro || lancamentos.carregando)
    return (
      <CartaoSemLeitura
        titulo={TITULO}
        icone={<Hourglass />}
        leitura={lancamentos}
        motivo="Não consegui ler as faturas agora — o número não aparece para não mostrar zero no lugar do que existe."
      />
    )
  const { faturas } = lancamentos
  const previstas = faturas.filter(faturaPrevista).length
  const somar = (delas: typeof faturas) => delas.reduce((soma, fatura) => soma + saldoEmAbertoDaFatura(fatura), 0)
  const total = somar(faturas)
  if (!total) return null
  const vencido = somar(faturas.filter(fatura => faturaVencida(fatura, hoje)))
  const barras = faixasDeIdade
    .map(faixa => ({
      rotulo: rotulosDaIdade[faixa],
      valor: somar(faturas.filter(fatura => faixaDeIdade(fatura, hoje) === faixa)),
      tom: TONS[faixa],
    }))
    .filter(({ valor }) => valor > 0)
  const foraDaConta = previstas
    ? ` · ${pluralizar(previstas, 'prevista', 'previstas')} fora da conta (ainda não emitidas)`
    : ''
  return (
    <MolduraDoCartao
      titulo={TITULO}
      icone={<Hourglass />}
      tom={vencido ? 'atencao' : 'neutro'}
      rodape={`${formatarCentavos(total)} em aberto · ${formatarCentavos(vencido)} já vencido · ${TODOS_OS_ABERTOS}${foraDaConta}${notaSemEmpresa({ empresaSelecionada: empresaDoRecorte, faturas, contratos })}`}
      atalho={{ para: '/app/faturas', texto: 'abrir as faturas' }}
    >
      <BarrasHorizontais estilo={estilo} formatar={formatarCentavos} linhas={barras} />
    </MolduraDoCartao>
  )
}
