/*
 * Assembles the panel tab of the billing centre. The page loads the central data first, because
 * the reading of what is left to bill needs its day and company, and hands both to the frame and
 * to the tab inside it. The tab then gives each block either the whole central or a smaller object
 * for the month's figures. The blocks do their own calculations; nothing is added up here.
 */
import { useMemo } from 'react'
import { EventosEmAberto } from '@/eventos/livros/EventosEmAberto'
import { AvisoSemEmpresa } from '@/financeiro/AvisoSemEmpresa'
import { FilaDeAprovacoes } from '../../aprovar/FilaDeAprovacoes'
import { emitirPedidoAprovado } from '../../emitir/emitirPedidoAprovado'
import { useAFaturar } from '../../emitir/useAFaturar'
import { AvisosDasNotas } from '../../notas/AvisosDasNotas'
import { AvisosDaReforma } from '../../tributos/AvisosDaReforma'
import { AntesDoInicio } from '../aFaturar/AntesDoInicio'
import { MolduraDoAFaturar, type PropsComLeitura } from '../MolduraDoAFaturar'
import { useCentral } from '../useCentral'
import { CartoesDoMes, GraficosDoMes, QuemFaturou } from './QuadrosDoMes'
import { QuadrosDosContratos } from './QuadrosDosContratos'
import { CarteiraDosCobradores, QuadrosDosRecebiveis } from './QuadrosDosRecebiveis'

function AbaDoPainel({ central, leitura }: PropsComLeitura) {
  const { resultado } = leitura
  const { competencia, hoje, faturas } = central
  // The month's cards and charts memoize on this object's identity. Built inline, it would be new
  // on each render and they would recalculate every time.
  const painel = useMemo(() => ({ competencia, hoje, faturas, resultado }), [competencia, hoje, faturas, resultado])
  return (
    <>
      <AvisoSemEmpresa faturas={faturas} contratos={central.contratos} />
      <EventosEmAberto lado="receber" />
      <AntesDoInicio central={central} leitura={leitura} />
      <CartoesDoMes painel={painel} />
      <FilaDeAprovacoes emitirTriagem={emitirPedidoAprovado} />
      <AvisosDasNotas />
      <AvisosDaReforma />
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-2">
        <GraficosDoMes painel={painel} />
        <QuadrosDosRecebiveis central={central} />
        <QuadrosDosContratos central={central} />
        <QuemFaturou central={central} />
      </div>
      <CarteiraDosCobradores central={central} />
    </>
  )
}

export function PainelDoFaturamentoPage() {
  const central = useCentral()
  const leitura = useAFaturar(central.hoje, central.empresaId)
  return (
    <MolduraDoAFaturar aba="painel" central={central} leitura={leitura}>
      <AbaDoPainel central={central} leitura={leitura} />
    </MolduraDoAFaturar>
  )
}
