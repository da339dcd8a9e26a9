/*
 * Draws one row per action of the catalogue, where it can be allowed, denied or left to the
 * default. Choices are read from acoes and written back as a whole new object through aoMudar, so
 * the parent holds the state. A row left at the default explains what that means, and for an Admin
 * the control gives way to a fixed sentence.
 */
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { catalogoDeAcoes } from '@/sessao/permissoes/acoes'
import { type Acoes, escolhaDaAcao, escolherAcao, explicarPadrao, opcoesDaCapacidade } from './capacidades'

interface Props {
  acoes: Acoes
  aoMudar: (acoes: Acoes) => void
  papel: string | null | undefined
  ehGrupo?: boolean
  valorDoGrupo?: (chave: string) => boolean | undefined
  nomeDoGrupo?: string
  capacidades?: readonly string[]
}

/**
 * Used when the caller names no capabilities. Rows follow the order of the catalogue and not of
 * this list, and a key absent from the catalogue draws nothing.
 */
const DA_FROTA = ['frotaReceber', 'frotaLiberarKm', 'frotaCorrigirKm', 'frotaBaixaPropria']

/** Ações que cada um pode, não pode ou deixa ao papel. */
export function SeletorDeCapacidades(props: Props) {
  const { acoes, aoMudar, papel, ehGrupo, valorDoGrupo, nomeDoGrupo, capacidades = DA_FROTA } = props
  return (
    <ul className="flex flex-col gap-2">
      {catalogoDeAcoes
        .filter(({ chave }) => capacidades.includes(chave))
        .map(({ chave, rotulo, ajuda }) => {
          const escolha = escolhaDaAcao(acoes, chave)
          // Without a valorDoGrupo function the group value stays undefined, which makes
          // explicarPadrao fall through to the role.
          const decide = { papel, ehGrupo, valorDoGrupo: valorDoGrupo?.(chave), nomeDoGrupo }
          return (
            <li
              key={chave}
              className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2 rounded-lg border border-slate-200 bg-white px-3 py-2.5"
            >
              <div className="min-w-0 flex-1 basis-56 leading-5">
                <p className="font-medium text-slate-900">{rotulo}</p>
                <p className="text-xs leading-4 text-slate-600">{ajuda}</p>
                {papel !== 'Admin' && escolha === 'padrao' && (
                  <p className="mt-0.5 text-xs leading-4 text-slate-600">No padrão: {explicarPadrao(chave, decide)}.</p>
                )}
              </div>
              {papel === 'Admin' ? (
                <p className="text-xs text-slate-600">O Admin sempre pode — não se tira.</p>
              ) : (
                <Segmentos
                  rotulo={rotulo}
                  valor={escolha}
                  opcoes={opcoesDaCapacidade}
                  aoMudar={nova => aoMudar(escolherAcao(acoes, chave, nova))}
                />
              )}
            </li>
          )
        })}
    </ul>
  )
}
