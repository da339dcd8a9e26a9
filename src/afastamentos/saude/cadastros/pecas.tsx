/*
 * Holds what a registry tab needs around its own data: filter state, the list row, the editing
 * window and small helpers for options. The filter hook keeps all choices in one object and
 * derives from it the control props, the status test and the clear button. The row and the window
 * save nothing themselves; they call back to the tab that renders them.
 */
import { Pencil, Power } from 'lucide-react'
import type { ReactNode } from 'react'
import { UFS } from '@/data/endereco/ufs'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Janela } from '@/data/ui/janelas/Janela'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import type { CadastroDeSaude, LocalDeAtendimento, ProfissionalDeSaude } from './cadastroDeSaude'

/* O que as abas dos profissionais e dos locais têm em comum. */

export interface PropsDaAba {
  profissionais: readonly ProfissionalDeSaude[]
  locais: readonly LocalDeAtendimento[]
  podeEditar: boolean
}

/**
 * The keys are also the values naSituacao compares with and the initial filter uses, so they must
 * change together.
 */
const SITUACOES = { ativos: 'Ativos', inativos: 'Inativos' }

/**
 * Each extra field starts empty, and the status starts at 'ativos', so inactive records are hidden
 * until asked for. `busca` and `situacao` come last and would override a field of the same name.
 */
export function useFiltroDoCadastro<C extends string>(...campos: C[]) {
  const inicial = { ...Object.fromEntries(campos.map(campo => [campo, ''])), busca: '', situacao: 'ativos' }
  const [filtro, filtrar] = useFiltrosDaTela(inicial as Record<C | 'busca' | 'situacao', string>)
  const escolha = (campo: keyof typeof filtro) => ({
    valor: filtro[campo],
    aoMudar: (valor: string) => filtrar({ [campo]: valor } as Partial<typeof filtro>),
  })
  // Compares contents, not references. The initial 'ativos' therefore counts as unfiltered, and
  // `aoLimpar` stays undefined until something differs.
  const filtrado = JSON.stringify(filtro) !== JSON.stringify(inicial)
  return {
    filtro,
    escolha,
    daSituacao: { rotulo: 'Situação', ...escolha('situacao'), opcoes: SITUACOES, ordenar: false },
    // An empty choice accepts both states. A record without `ativo` counts as active, as in the
    // normalizers.
    naSituacao: ({ ativo }: CadastroDeSaude) => ['', ativo === false ? 'inativos' : 'ativos'].includes(filtro.situacao),
    daBarra: {
      deOnde: 'no cadastro',
      extraAtivo: filtrado,
      aoLimpar: filtrado ? () => filtrar(inicial as typeof filtro) : undefined,
    },
  }
}

/**
 * Keeps the order of first appearance and drops null and empty names: ['A', null, 'A', 'B'] gives
 * options A and B.
 */
export const semRepetir = (nomes: readonly (string | null)[]) =>
  [...new Set(nomes)].flatMap(nome => (nome ? { id: nome, nome } : []))

/**
 * toSorted returns a new array, so the shared UFS list keeps its own order.
 */
export const OPCOES_DE_UF = UFS.toSorted()

interface PropsDaLinha {
  cadastro: CadastroDeSaude
  /**
   * Falsy entries are filtered out before joining, so callers can pass conditions directly without
   * leaving stray separators.
   */
  detalhes: readonly (string | false | null | undefined)[]
  selos?: ReactNode
  /** Só para quem edita. */
  acoes?: { editar: () => void; alternar: () => void }
}

export function LinhaDoCadastro({ cadastro: { nome, ativo, observacao }, detalhes, selos, acoes }: PropsDaLinha) {
  const inativo = ativo === false
  return (
    <div className="flex items-center gap-2 border-b border-slate-100 py-2.5 pr-2 pl-4 text-sm">
      <div className={juntarClasses('min-w-0 flex-1 break-words', inativo && 'apagado')}>
        <p className="flex flex-wrap items-center gap-x-2 gap-y-1">
          <span className="min-w-0 font-medium text-slate-900">{nome}</span>
          {inativo && <Selo>Inativo</Selo>}
          {selos}
        </p>
        <p className="mt-0.5 text-slate-600">{detalhes.filter(Boolean).join(' · ')}</p>
        {observacao && <p className="text-xs text-slate-600">{observacao}</p>}
      </div>
      {acoes && (
        <>
          <BotaoIcone title={`Editar ${nome}`} onClick={acoes.editar}>
            <Pencil aria-hidden size={16} />
          </BotaoIcone>
          <BotaoIcone title={`${inativo ? 'Reativar' : 'Desativar'} ${nome}`} onClick={acoes.alternar}>
            <Power aria-hidden size={16} />
          </BotaoIcone>
        </>
      )}
    </div>
  )
}

interface PropsDaJanela {
  titulo: string
  /**
   * True means there are errors, and saving stops.
   */
  cobrarErros: () => boolean
  gravando: boolean
  /**
   * Must resolve to true only when the record was saved, because that is what closes the window.
   */
  aoGravar: () => Promise<boolean>
  aoFechar: () => void
  children: ReactNode
}

export const JanelaDoCadastro = ({ titulo, cobrarErros, gravando, aoGravar, aoFechar, children }: PropsDaJanela) => (
  <Janela
    open
    title={titulo}
    aoFechar={aoFechar}
    principal={{
      rotulo: 'Gravar',
      fazendo: 'Gravando…',
      gravando,
      // The order matters: errors stop the click before anything is written, and a save that gives
      // false leaves the window open with what was typed.
      aoClicar: async () => !cobrarErros() && (await aoGravar()) && aoFechar(),
    }}
  >
    <GradeDoFormulario>{children}</GradeDoFormulario>
  </Janela>
)

/** Os campos de texto de um cadastro, com vazio no lugar de nulo; sem cadastro, os de um novo. */
export const comoRascunho = <C extends string>(
  novo: Record<C, string>,
  cadastro: Partial<Record<NoInfer<C>, string | null>> | null,
) =>
  cadastro
    ? (Object.fromEntries(Object.keys(novo).map(campo => [campo, cadastro[campo as C] ?? ''])) as Record<C, string>)
    : novo
