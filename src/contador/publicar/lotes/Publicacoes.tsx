/*
 * Entry screen for publications, driven by the filters in the address. Publicacoes opens one batch
 * when the address names it and otherwise shows Listas, which switches between batches and
 * divergences. Tab, search and situation all live in that shared endereco object, not in local
 * state, so each change goes through endereco.mudar and comes back as new filters.
 */
import { onde } from '@nuvem/cliente/banco'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { textoCasa } from '@/data/ui/listas/busca'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useArea } from '../../entrar/area'
import { BarraDeFiltros } from '../../pecas/BarraDeFiltros'
import { useListaPaginada } from '../../pecas/leituras'
import { RodapeDaLista } from '../../pecas/RodapeDaLista'
import { TelaDaCentral, VazioDaCentral } from '../../pecas/TelaDaCentral'
import { useFiltrosDaUrl } from '../../pecas/useFiltrosDaUrl'
import { DIVERGENCIAS, type DivergenciaDaCentral, LOTES, type LoteDoContador } from '../../valores/tipos'
import { ListaDeLotes } from '../ListaDeLotes'
import { ListaDeDivergencias, SITUACAO_DA_DIVERGENCIA } from './ListaDeDivergencias'
import { LoteAberto } from './LoteAberto'

const AJUDA =
  'Abra um rascunho para ver o que ele muda no cliente e publicá-lo. Uma publicação não se apaga: desfaz-se, com a aprovação do administrador. Faturas já emitidas nunca mudam.'

/**
 * The keys are the values that aba takes in the address.
 */
const ABAS = { lotes: 'Rascunhos e publicações', divergencias: 'Divergências' }

/**
 * Changing a filter passes aba along with the new filters, so searching within divergences does
 * not drop back to the batches tab. Switching tabs sends only aba, so a search or situation from
 * one list is not passed on to the other.
 */
function Listas({ endereco }: { endereco: ReturnType<typeof useFiltrosDaUrl> }) {
  const { orgId, empresaId } = useArea()
  const { busca = '' } = endereco.filtros
  // Anything other than 'divergencias', including a missing or unknown value, falls back to the
  // batches.
  const aba = endereco.filtros.aba === 'divergencias' ? 'divergencias' : 'lotes'
  // Both list hooks run on each render, as React requires, and the one whose tab is not in view
  // gets null instead of a collection.
  const lotes = useListaPaginada<LoteDoContador>(aba === 'lotes' ? LOTES : null, orgId, empresaId, {
    pagina: 50,
    ordem: ['atualizadoEm', 'desc'],
  })
  // The situation is filtered by the query itself, unlike the search text, so the pages of 50 are
  // already made up of matching rows.
  const divergencias = useListaPaginada<DivergenciaDaCentral>(aba === 'lotes' ? null : DIVERGENCIAS, orgId, empresaId, {
    pagina: 50,
    ordem: ['criadaEm', 'desc'],
    filtros: endereco.filtros.situacao ? [onde('situacao', '==', endereco.filtros.situacao)] : [],
  })
  const { carregando, erro } = estadoDasLeituras(lotes, divergencias)
  const lista = aba === 'lotes' ? lotes : divergencias
  // The search runs in memory over the rows loaded so far: a match in row 51 is not found while
  // only the first 50 are there.
  const lotesAVista = lotes.dados.filter(({ titulo, justificativa }) => textoCasa(busca, titulo, justificativa))
  const divergenciasAVista = divergencias.dados.filter(({ resumo }) => textoCasa(busca, resumo))
  // Tells a first load from a later one: the placeholder appears only when there is nothing on
  // screen, so rows already shown stay visible while more are loading.
  const mostrando = lotesAVista.length + divergenciasAVista.length
  return (
    <TelaDaCentral tela="publicacoes" ajuda={AJUDA} erro={erro}>
      <Segmentos rotulo="Listas" valor={aba} opcoes={ABAS} aoMudar={aba => endereco.mudar({ aba })} />
      <BarraDeFiltros
        {...endereco}
        mudar={filtros => endereco.mudar({ aba, ...filtros })}
        definicoes={aba === 'lotes' ? [] : [SITUACAO_DA_DIVERGENCIA]}
        placeholder={aba === 'lotes' ? 'Buscar publicação' : 'Buscar divergência'}
        tela="publicacoes"
      />
      {carregando && !mostrando && <Esqueleto linhas={4} altura="h-10" />}
      {!carregando && !erro && !mostrando && (
        <VazioDaCentral titulo={aba === 'lotes' ? 'Nenhum rascunho nem publicação' : 'Nenhuma divergência'}>
          {aba === 'lotes' && !busca && 'Comece pela linha de base; depois, cada valor informado abre um rascunho.'}
        </VazioDaCentral>
      )}
      {lotesAVista.length > 0 && <ListaDeLotes lotes={lotesAVista} />}
      {divergenciasAVista.length > 0 && <ListaDeDivergencias divergencias={divergenciasAVista} />}
      <RodapeDaLista lista={lista} buscando={!!busca} />
    </TelaDaCentral>
  )
}

export function Publicacoes() {
  // Read once here and handed down, so opening a batch and returning to the lists act on the same
  // address state.
  const endereco = useFiltrosDaUrl('publicacoes', useArea().vinculo.empresas)
  const { lote } = endereco.filtros
  // The key remounts the screen when the address moves to another batch, so no state is carried
  // between them. Going back clears the filters, which removes lote and brings the lists back.
  return lote ? (
    <LoteAberto key={lote} loteId={lote} voltar={() => endereco.mudar({})} />
  ) : (
    <Listas endereco={endereco} />
  )
}
