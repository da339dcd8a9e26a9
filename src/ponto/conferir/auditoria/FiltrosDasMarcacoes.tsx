/*
 * Draws the filter bar of the punch audit and reports each choice to its caller. The choices for
 * person, post and employer come from the board, those for device are gathered from the punches
 * that were read, and the rest are fixed lists. A single helper turns a field of the filter state
 * into the props of its list, so each list changes only its own field through a partial update.
 */
import { useMemo } from 'react'
import { FiltrosDaLista, ListaDoFiltro } from '@/data/ui/listas/filtros'
import type { OpcaoDeFiltro, Opcoes } from '@/data/ui/listas/opcoes'
import { ORDEM_DAS_BATIDAS } from '@/escalas/batidas/tiposDeBatida'
import { opcoesDosPostos } from '@/escalas/jornada/postoComCliente'
import type { Ponto } from '../../tipos'
import type { QuadroDoPonto } from '../useQuadroDoPonto'
import {
  type FiltrosDaAuditoria,
  FORMAS_DA_BATIDA,
  nadaParaFiltrar,
  ROTULOS_DO_LOCAL,
  SEM_APARELHO,
  SEM_FILTROS,
} from './marcacoes'

const opcoesDe = (nomes: ReadonlyMap<string, string>): OpcaoDeFiltro[] => [...nomes].map(([id, nome]) => ({ id, nome }))

const FORMAS = opcoesDe(FORMAS_DA_BATIDA)

/**
 * The map drops repeats and the last punch read gives the name: r1 seen as "Portaria" and then
 * without a name ends up listed as "r1". The entry for punches without a device is put in first,
 * so it exists even when nothing was read.
 */
function aparelhosDe(pontos: readonly Ponto[]): OpcaoDeFiltro[] {
  const nomes = new Map([[SEM_APARELHO, 'Sem aparelho']])
  for (const { dispositivoId, dispositivoNome } of pontos)
    if (dispositivoId) nomes.set(dispositivoId, dispositivoNome || dispositivoId)
  return opcoesDe(nomes)
}

interface Props {
  valor: FiltrosDaAuditoria
  aoMudar: (mudanca: Partial<FiltrosDaAuditoria>) => void
  quadro: QuadroDoPonto
  lidas: readonly Ponto[] | null
}

export function FiltrosDasMarcacoes({ valor, aoMudar, quadro, lidas }: Props) {
  const aparelhos = useMemo(() => aparelhosDe(lidas ?? []), [lidas])
  const postos = useMemo(() => opcoesDosPostos(quadro.postos, quadro.clientes), [quadro])
  // The computed key is what limits a change to one field; the other fields are left for the
  // receiver of aoMudar to keep.
  const filtro = (campo: keyof FiltrosDaAuditoria, rotulo: string, opcoes: Opcoes, todos?: string) => ({
    rotulo,
    opcoes,
    todos,
    valor: valor[campo],
    aoMudar: (id: string) => aoMudar({ [campo]: id }),
  })
  return (
    <FiltrosDaLista
      filtros={
        nadaParaFiltrar(lidas, valor)
          ? []
          : [
              filtro('pessoa', 'Pessoa', quadro.funcionarios, 'Todas'),
              filtro('posto', 'Posto', postos),
              { ...filtro('tipo', 'Tipo', ORDEM_DAS_BATIDAS), ordenar: false },
              { ...filtro('forma', 'Forma', FORMAS, 'Todas'), ordenar: false },
              { ...filtro('local', 'Local', ROTULOS_DO_LOCAL), ordenar: false },
              filtro('aparelho', 'Aparelho', aparelhos),
            ]
      }
      extraAtivo={!!valor.empresa}
      aoLimpar={() => aoMudar(SEM_FILTROS)}
    >
      {/* À vista mesmo com uma empresa só: o AFD pode pedir que ela seja escolhida. */}
      <ListaDoFiltro {...filtro('empresa', 'Empregador', quadro.empresas)} />
    </FiltrosDaLista>
  )
}
