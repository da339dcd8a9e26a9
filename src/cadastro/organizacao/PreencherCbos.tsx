import { useMemo, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Cargo } from '../tipos'
import { catalogoDeOcupacoes, codigoDaCbo } from './catalogoDeOcupacoes'
import type { LinhaDeCargo } from './edicaoDosCargos'
import { type SugestaoDeCbo, sugerirCbo } from './sugerirCbo'

const sugeridos = new WeakMap<Cargo, SugestaoDeCbo>()

/** A tabela muda a cada tecla, e quase todos os cargos dela continuam os mesmos. */
function sugestaoPara(cargo: Cargo): SugestaoDeCbo {
  const pronta =
    sugeridos.get(cargo) ?? sugerirCbo(cargo.nome, catalogoDeOcupacoes.ocupacoes, catalogoDeOcupacoes.ambiguos)
  sugeridos.set(cargo, pronta)
  return pronta
}

interface Props {
  linhas: readonly LinhaDeCargo[]
  salvando: boolean
  podeGravar: boolean
  /** Grava a tabela com estes códigos; id da linha → código. */
  aplicar: (codigos: ReadonlyMap<string, string>) => Promise<boolean>
}

/** Os cargos sem código de ocupação, com o que o nome de cada um sugere. */
export function PreencherCbos({ linhas, salvando, podeGravar, aplicar }: Props) {
  const [aberto, setAberto] = useState(false)
  const [escolhas, setEscolhas] = useState<Readonly<Record<string, string>>>({})
  const semCbo = useMemo(
    () =>
      linhas
        .filter(({ cargo }) => cargo.nome.trim() && !codigoDaCbo(cargo.cbo))
        .map(({ id, cargo }) => ({ id, nome: cargo.nome, ...sugestaoPara(cargo) })),
    [linhas],
  )
  if (semCbo.length === 0) return null

  const comSugestao = semCbo.filter(({ sugestao }) => sugestao).length
  const escolhaDe = ({ id, sugestao, maisUsado }: (typeof semCbo)[number]) =>
    escolhas[id] ?? sugestao?.codigo ?? maisUsado ?? ''
  const codigos = new Map(semCbo.map(cargo => [cargo.id, escolhaDe(cargo)] as const).filter(([, codigo]) => codigo))

  return (
    <div className="rounded-md border border-amber-200">
      <Aviso
        className="border-0"
        acoes={
          <Botao variante="escritorio" aria-expanded={aberto} onClick={() => setAberto(!aberto)}>
            {aberto ? 'Fechar' : 'Preencher os CBOs'}
          </Botao>
        }
      >
        {semCbo.length} cargo(s) sem CBO — o sistema sugere {comSugestao} pelo nome.
      </Aviso>
      {aberto && (
        <div className="border-t border-amber-200 p-3">
          <p className="mb-3 text-sm text-slate-600">
            O CBO vai no eSocial (admissão e alterações). Os códigos do catálogo foram conferidos na tabela oficial do
            Ministério do Trabalho; confira se a ocupação é a do cargo.
          </p>
          <ul className="flex max-h-96 flex-col divide-y divide-slate-100 overflow-y-auto">
            {semCbo.map(cargo => (
              <li key={cargo.id} className="grid items-center gap-x-4 gap-y-1 py-2 sm:grid-cols-2">
                <div className="min-w-0">
                  <p className="font-medium break-words">{cargo.nome}</p>
                  {!cargo.sugestao && cargo.porque && (
                    <p title={cargo.porque} className="text-xs text-slate-600">
                      A CBO não tem este nome — escolha a ocupação certa.
                    </p>
                  )}
                </div>
                {cargo.candidatos.length === 0 ? (
                  <p className="text-sm text-slate-600">Sem sugestão pelo nome — digite o CBO no campo do cargo.</p>
                ) : (
                  <Selecao
                    aria-label={`CBO de ${cargo.nome}`}
                    value={escolhaDe(cargo)}
                    aoEscolher={valor => setEscolhas({ ...escolhas, [cargo.id]: valor })}
                    vazio="Não preencher agora"
                    opcoes={cargo.candidatos.map(({ codigo, titulo }) => ({
                      id: codigo,
                      nome: `${codigo} — ${titulo}${!cargo.sugestao && codigo === cargo.maisUsado ? ' (mais usado — confira)' : ''}`,
                    }))}
                  />
                )}
              </li>
            ))}
          </ul>
          <div className="mt-3 flex justify-end">
            <Botao
              disabled={codigos.size === 0 || salvando || !podeGravar}
              onClick={async () => {
                if (await aplicar(codigos)) setAberto(false)
              }}
            >
              {salvando ? 'Salvando…' : `Aplicar e salvar ${codigos.size}`}
            </Botao>
          </div>
        </div>
      )}
    </div>
  )
}
