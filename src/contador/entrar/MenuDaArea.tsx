/*
 * Draws the accountant's menu from the screen catalogue, twice: a select for narrow windows and
 * grouped links for wide ones, with CSS hiding one of them. Both build their addresses with
 * enderecoDaTela and pass the current company, so changing screen keeps it. It must be rendered
 * inside the area, since useArea throws elsewhere.
 */
import { Link } from 'react-router'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useNavegar } from '@/shell/inicio/navegar'
import { type ChaveDaTela, catalogoDasTelas, enderecoDaTela } from '../catalogo'
import { useArea } from './area'

const TELAS = Object.entries(catalogoDasTelas).map(([chave, tela]) => ({ ...tela, chave: chave as ChaveDaTela }))
/**
 * A Set keeps the order of first appearance, so the groups follow the catalogue, and a group whose
 * screens are apart there still gets a single heading.
 */
const GRUPOS = [...new Set(TELAS.map(({ grupo }) => grupo))]

export function MenuDaArea() {
  const { tela, empresaId: empresa } = useArea()
  const navegar = useNavegar()
  return (
    <>
      <div className="lg:hidden">
        <Selecao
          aria-label="Tela"
          value={tela}
          ordenar={false}
          aoEscolher={valor => navegar(enderecoDaTela(valor as ChaveDaTela, { empresa }))}
          opcoes={TELAS.map(({ chave, titulo }) => ({ id: chave, nome: titulo }))}
        />
      </div>
      <nav aria-label="Telas do contador" className="flex flex-col gap-3 max-lg:hidden">
        {GRUPOS.map(grupo => (
          <div key={grupo}>
            <p className="px-2 pb-1 text-xs font-semibold text-slate-500">{grupo}</p>
            {TELAS.filter(item => item.grupo === grupo).map(({ chave, titulo }) => (
              <Link
                key={chave}
                to={enderecoDaTela(chave, { empresa })}
                aria-current={chave === tela ? 'page' : undefined}
                className="block rounded-md px-2 py-1 text-sm text-slate-700 hover:bg-slate-100 aria-[current]:bg-marca-50 aria-[current]:font-medium aria-[current]:text-marca-700"
              >
                {titulo}
              </Link>
            ))}
          </div>
        ))}
      </nav>
    </>
  )
}
