/*
 * Lists the posts whose risk report needs attention, each with a button that hands the post back
 * to the caller, and shows nothing when there are none.
 */
import { hoje } from '@/data/calendario/fuso'
import { pluralizar } from '@/data/texto/basico'
import { AlertaRecolhivel } from '@/data/ui/avisos/AlertaRecolhivel'
import type { Posto, RiscoDoPosto } from '../tipos'
import { laudosDosPostosEmAtencao, textoDoLaudo } from './laudos'

interface Props {
  postos: readonly Posto[]
  riscos: ReadonlyMap<string, RiscoDoPosto>
  abrir: (posto: Posto) => void
}

export function AvisoDosLaudos({ postos, riscos, abrir }: Props) {
  const laudos = laudosDosPostosEmAtencao(postos, riscos, hoje())
  if (!laudos.length) return null
  // The tone comes from the first item alone, so the order given by laudosDosPostosEmAtencao
  // matters: "vencendo" first gives the milder tone, any other state the severe one.
  return (
    <AlertaRecolhivel
      tom={laudos[0]?.estado === 'vencendo' ? 'atencao' : 'grave'}
      titulo={pluralizar(laudos.length, 'laudo de risco a providenciar', 'laudos de risco a providenciar')}
      resumo="É o laudo que sustenta o adicional numa fiscalização."
    >
      <ul className="text-sm">
        {laudos.map(laudo => (
          <li key={laudo.posto.id}>
            <button type="button" className="py-1 font-medium underline" onClick={() => abrir(laudo.posto)}>
              {laudo.posto.nome}
            </button>
            : {textoDoLaudo(laudo, riscos.get(laudo.posto.id)?.laudo?.validoAte)}
          </li>
        ))}
      </ul>
    </AlertaRecolhivel>
  )
}
