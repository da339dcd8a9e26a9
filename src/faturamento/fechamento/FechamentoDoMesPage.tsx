/*
 * Builds the month-closing page from its cards and decides what the person may do in each. The
 * controls are read here and handed down in parts, with a flag for the rights: closing follows
 * fechaOMes, the approval limits need ehAdmin, reopening needs both, and the audit and start cards
 * follow the permission to edit. The notice about finance comes from a separate reading, through
 * useTravas.
 */
import { hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { FilaDeAprovacoes } from '../aprovar/FilaDeAprovacoes'
import { fechaOMes } from '../direitos'
import { CartaoDoInicio } from '../emitir/CartaoDoInicio'
import { CartaoDaAlcada } from './CartaoDaAlcada'
import { CartaoDaAuditoria } from './CartaoDaAuditoria'
import { CartaoDoFechamento } from './CartaoDoFechamento'
import { TrilhaDosMeses } from './TrilhaDosMeses'
import { fechamentoQueVale } from './travaFaturamento'
import { useControlesDoFaturamento } from './useControlesDoFaturamento'
import { useTravas } from './useTravas'

/**
 * *:min-w-0 lets the columns get narrower than their content; without it a long line could widen
 * the whole grid. Below the lg width the cards are stacked.
 */
const LADO_A_LADO = 'grid items-start gap-4 *:min-w-0 lg:grid-cols-2'

export function FechamentoDoMesPage() {
  const { ator } = useAuth()
  const controles = useControlesDoFaturamento({ pedidos: false })
  // These must be filled in even while loading: the props inside AguardarLeitura are evaluated on
  // each render, and fechamento.fechadoAte is among them.
  const { fechamento, alcada, auditoria, ehAdmin } = controles
  const { cfgDp, cfgFat } = useTravas()
  // Weighs both configurations, whereas fechamento is the one the cards work on. That is why only
  // this value can tell that finance holds the lock.
  const trava = fechamentoQueVale(cfgDp, cfgFat)
  const podeFechar = !!ator && fechaOMes(ator)
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Fechamento do mês"
        subtitulo="Num mês fechado as faturas não mudam mais: recebe-se, cobra-se, e o que estiver errado vira nota de crédito num mês aberto."
      />
      <AguardarLeitura leitura={controles} oQue="os lançamentos">
        {trava.quem === 'financeiro' && (
          <Aviso gravidade="info">
            O financeiro já fechou até {mesBr(trava.ate)}: as faturas desses meses também não mudam.
          </Aviso>
        )}
        <div className={LADO_A_LADO}>
          <CartaoDoFechamento fechamento={fechamento} hoje={hoje()} podeFechar={podeFechar} />
          <TrilhaDosMeses fechadoAte={fechamento.fechadoAte} podeReabrir={podeFechar && ehAdmin} />
        </div>
        <FilaDeAprovacoes />
        <div className={LADO_A_LADO}>
          <CartaoDaAlcada alcada={alcada} podeMudar={ehAdmin} />
          <CartaoDaAuditoria auditoria={auditoria} podeMudar={!!ator && atorPode(ator, 'editar')} />
        </div>
        <CartaoDoInicio podeMudar={!!ator && atorPode(ator, 'editar')} />
      </AguardarLeitura>
    </Pagina>
  )
}
