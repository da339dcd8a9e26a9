import { Link } from 'react-router'
import { atalhosDeComparacao, enderecoDoAtalho } from './atalhosDeComparacao'

export const FileiraDeComparar = () => (
  <div className="flex items-center gap-2 overflow-x-auto text-xs whitespace-nowrap sm:flex-wrap">
    <span className="font-medium text-slate-600">Comparar</span>
    {atalhosDeComparacao().map(([titulo, texto, busca]) => (
      <Link
        key={titulo}
        to={enderecoDoAtalho(busca)}
        title={texto}
        className="alvo inline-flex items-center rounded-md border border-slate-300 bg-white px-2.5 text-slate-700 hover:bg-slate-50"
      >
        {titulo}
      </Link>
    ))}
  </div>
)
