/*
 * Renders the help screen, which has a contact tab and a searchable glossary tab. The active tab
 * and the search text live in the filters from useFiltrosDaUrl, not in component state. Ajuda
 * reads them once, picks the tab and hands the same object down to Glossario, so both work on one
 * set of filters.
 */
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { catalogoDasTelas, ehChaveDaTela } from '../catalogo'
import { useArea } from '../entrar/area'
import { ajudaDoContador } from '../pecas/ajudaDoContador'
import { BarraDeFiltros } from '../pecas/BarraDeFiltros'
import { buscarNoGlossario, verbetesDoGlossario } from '../pecas/glossario'
import { LinkDaArea, TelaDaCentral, VazioDaCentral } from '../pecas/TelaDaCentral'
import { useFiltrosDaUrl } from '../pecas/useFiltrosDaUrl'

const ABAS = { contato: 'A quem recorrer', glossario: 'Glossário' }

function Glossario(endereco: ReturnType<typeof useFiltrosDaUrl>) {
  const achados = buscarNoGlossario(endereco.filtros.busca ?? '')
  // The bar's changes are wrapped to put aba back to 'glossario' each time; if the filters came
  // without it, Ajuda would fall back to the contact tab in the middle of a search. With no
  // matches the list stays in the tree but is hidden by its empty:hidden class.
  return (
    <>
      <BarraDeFiltros
        {...endereco}
        mudar={filtros => endereco.mudar({ ...filtros, aba: 'glossario' })}
        placeholder="Buscar sigla ou termo"
        mostrando={achados.length}
        total={verbetesDoGlossario.length}
      />
      {achados.length === 0 && <VazioDaCentral titulo="Nada no glossário com esta busca" />}
      <dl className="cartao grid gap-x-6 gap-y-2 text-sm empty:hidden sm:grid-cols-[auto_1fr]">
        {achados.map(({ termo, significado, tela }) => (
          <div key={termo} className="sm:contents">
            <dt className="font-semibold text-slate-900">{termo}</dt>
            <dd className="text-slate-700">
              {significado}{' '}
              {tela && ehChaveDaTela(tela) && <LinkDaArea tela={tela}>{catalogoDasTelas[tela].titulo}</LinkDaArea>}
            </dd>
          </div>
        ))}
      </dl>
    </>
  )
}

export function Ajuda() {
  const { vinculo } = useArea()
  const endereco = useFiltrosDaUrl('ajuda', vinculo.empresas)
  // A missing or unknown tab value opens the contact tab.
  const aba = endereco.filtros.aba === 'glossario' ? 'glossario' : 'contato'
  return (
    <TelaDaCentral tela="ajuda">
      <Segmentos rotulo="Ajuda" valor={aba} opcoes={ABAS} aoMudar={aba => endereco.mudar({ aba })} />
      {aba === 'glossario' ? (
        <Glossario {...endereco} />
      ) : (
        <div className="grid gap-4 lg:grid-cols-2">
          {ajudaDoContador(vinculo.orgNome).map(({ titulo, texto }) => (
            <Cartao key={titulo}>
              <CartaoTitulo>{titulo}</CartaoTitulo>
              <p className="text-sm text-slate-700">{texto}</p>
            </Cartao>
          ))}
        </div>
      )}
    </TelaDaCentral>
  )
}
