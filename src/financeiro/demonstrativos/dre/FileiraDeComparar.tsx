/*
 * Renders the comparison shortcuts as a row of links. The list is rebuilt on each render, so its
 * dates follow the current day; titles serve as keys and must not repeat.
 */
import { Link } from 'react-router'
import { atalhosDeComparacao, enderecoDoAtalho } from './atalhosDeComparacao'

export const FileiraDeComparar = () => (
  <div className="flex items-center gap-x-4 overflow-x-auto text-xs whitespace-nowrap sm:flex-wrap">
    <span className="font-medium text-slate-600">Comparar</span>
    {atalhosDeComparacao().map(([titulo, texto, busca]) => (
      <Link
        key={titulo}
        to={enderecoDoAtalho(busca)}
        title={texto}
        className="py-1 font-medium text-marca-700 hover:underline max-sm:py-3"
      >
        {titulo}
      </Link>
    ))}
  </div>
)
