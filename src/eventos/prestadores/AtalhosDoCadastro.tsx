/*
 * Draws a grid of count cards that double as quick filters for the list of providers. The parent
 * hands over the computed summary, tells which shortcut is in force and reacts to a press, so no
 * state is kept here. Until the summary arrives, the cards show a dash but can already be pressed.
 */
import { CartaoKpi } from '@/data/ui/graficos/cartoes'
import type { ATALHOS_DO_CADASTRO, resumoDoCadastro } from './filtrosDosPrestadores'

type Resumo = ReturnType<typeof resumoDoCadastro>

/**
 * The order here is the order on screen, and the seven entries fill the seven columns of the
 * widest grid. `alerta` colours a card only when its count is above zero: 3 without PIX turns to
 * attention, 0 stays neutral.
 */
const ATALHOS: { atalho: keyof typeof ATALHOS_DO_CADASTRO; rotulo: string; conta: keyof Resumo; alerta?: true }[] = [
  { atalho: 'ativos', rotulo: 'Ativos', conta: 'ativos' },
  { atalho: 'sem-rosto', rotulo: 'Sem rosto', conta: 'semRosto', alerta: true },
  { atalho: 'sem-pix', rotulo: 'Sem PIX', conta: 'semPix', alerta: true },
  { atalho: 'provisorio', rotulo: 'Provisórios da porta', conta: 'provisorios', alerta: true },
  { atalho: 'cnv-vencida', rotulo: 'CNV vencida', conta: 'cnvVencida', alerta: true },
  { atalho: 'cnv-vencendo', rotulo: 'CNV vence em 30 dias', conta: 'cnvVencendo', alerta: true },
  { atalho: 'reciclagem-vencida', rotulo: 'Reciclagem vencida', conta: 'reciclagemVencida', alerta: true },
]

interface Props {
  /** Nulo: ainda não se leram. */
  resumo: Resumo | null
  emUso: (atalho: string) => boolean
  aoEscolher: (atalho: string) => void
}

/** Quantos são, e o que falta a cada um; apertar mostra só esses. */
export const AtalhosDoCadastro = ({ resumo, emUso, aoEscolher }: Props) => (
  <div className="grid grid-cols-2 gap-3 sm:grid-cols-4 xl:grid-cols-7">
    {ATALHOS.map(({ atalho, rotulo, conta, alerta }) => (
      <CartaoKpi
        key={atalho}
        rotulo={rotulo}
        valor={resumo ? resumo[conta].toLocaleString('pt-BR') : '—'}
        tom={alerta && resumo?.[conta] ? 'atencao' : 'neutro'}
        ativo={emUso(atalho)}
        aoClicar={() => aoEscolher(atalho)}
      />
    ))}
  </div>
)
