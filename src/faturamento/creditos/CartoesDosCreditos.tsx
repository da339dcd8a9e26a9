/*
 * Shows the credit totals as four cards that also work as a filter. The choice lives in the
 * caller: it comes in as escolhido, and a click sends the new one out through aoEscolher. Clicking
 * the active card sends null, which means no group is chosen.
 */
import { CalendarClock, CircleCheck, Hourglass, Wallet } from 'lucide-react'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CartaoKpi } from '@/data/ui/graficos/cartoes'
import { MESES_DE_AVISO } from './creditosDeRetencao'
import type { GrupoDeCreditos, ResumoDosCreditos } from './resumoDosCreditos'

/**
 * Each grupo is also half of a field name: 'vencendo' reads vencendoCentavos from the summary. A
 * new card therefore needs a matching total there.
 */
const CARTOES = [
  { grupo: 'disponivel', Icone: Wallet, titulo: 'A compensar', apoio: 'já pode ir à DCTFWeb' },
  { grupo: 'previsto', Icone: CalendarClock, titulo: 'Previsto', apoio: 'o tomador ainda vai recolher' },
  { grupo: 'vencendo', Icone: Hourglass, titulo: 'Perto de prescrever', apoio: `nos próximos ${MESES_DE_AVISO} meses` },
  { grupo: 'compensado', Icone: CircleCheck, titulo: 'Compensado', apoio: 'já abatido das contribuições' },
] as const

interface Props {
  resumo: ResumoDosCreditos
  escolhido: GrupoDeCreditos | null
  aoEscolher: (grupo: GrupoDeCreditos | null) => void
}

export const CartoesDosCreditos = ({ resumo, escolhido, aoEscolher }: Props) => (
  <div className="grid grid-cols-2 gap-3 lg:grid-cols-4">
    {CARTOES.map(({ grupo, Icone, titulo, apoio }) => {
      const ativo = grupo === escolhido
      const centavos = resumo[`${grupo}Centavos`]
      // False on the other three cards, and falsy on 'disponivel' when the summary has no oldest
      // credit. In both cases the fixed apoio text is shown.
      const maisAntigo = grupo === 'disponivel' && resumo.maisAntigo
      return (
        <div key={grupo} className="grid" title={ativo ? 'Tocar de novo para ver tudo' : 'Tocar para listar só estes'}>
          <CartaoKpi
            rotulo={
              <span className="flex items-center gap-1.5">
                <Icone aria-hidden size={14} className="shrink-0" /> {titulo}
              </span>
            }
            valor={formatarCentavos(centavos)}
            apoio={maisAntigo ? `o mais antigo é de ${diaBr(maisAntigo.retidoEm)}` : apoio}
            tom={grupo === 'vencendo' && centavos > 0 ? 'atencao' : 'neutro'}
            ativo={ativo}
            aoClicar={() => aoEscolher(ativo ? null : grupo)}
          />
        </div>
      )
    })}
  </div>
)
