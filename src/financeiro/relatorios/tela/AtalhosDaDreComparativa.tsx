/*
 * Draws a card for each ready-made comparison and links it to the income statement page with the
 * matching search. It computes no figures and takes no props, so the filters of the reports page
 * have no effect on it.
 */
import { Link } from 'react-router'
import { atalhosDeComparacao, enderecoDoAtalho } from '../../demonstrativos/dre/atalhosDeComparacao'
import { Bloco } from './pecas'

/**
 * The title doubles as the React key, so two shortcuts must not share one. The address is built by
 * `enderecoDoAtalho`, not here.
 */
export const AtalhosDaDreComparativa = () => (
  <Bloco titulo="Abrir a DRE já comparando">
    <div className="grid gap-3 sm:grid-cols-2 xl:grid-cols-3">
      {atalhosDeComparacao().map(([titulo, texto, busca]) => (
        <Link
          key={titulo}
          to={enderecoDoAtalho(busca)}
          className="rounded-lg border border-slate-200 bg-white p-4 transition-colors hover:border-marca-500"
        >
          <span className="block font-medium text-marca-700">{titulo}</span>
          <span className="text-sm text-slate-600">{texto}</span>
        </Link>
      ))}
    </div>
    <p className="max-w-3xl text-sm text-slate-600">
      A DRE comparativa é a própria DRE gerencial: a mesma conta, com depreciação, tributos estimados e o detalhe de
      cada número. Lá ficam os filtros (período, competência ou caixa, cliente, posto, setor e a empresa do topo), a
      variação (AH%) e a participação (AV%), e os botões Imprimir, CSV e Enviar por e-mail. Os mesmos atalhos estão na
      fileira "Comparar" da DRE.
    </p>
  </Bloco>
)
