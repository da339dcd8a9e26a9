/*
 * Lists the workday exceptions that need checking inside a collapsible alert, or draws nothing
 * when there are none. The title and the summary by kind count all of the exceptions received,
 * while the list itself is cut to a maximum.
 */
import { diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { AlertaRecolhivel } from '@/data/ui/avisos/AlertaRecolhivel'
import { Selo } from '@/data/ui/avisos/Selo'
import { contarExcecoes, type ExcecaoDeJornada, ROTULOS_DAS_EXCECOES } from '../../frequencia/excecoes'

interface Props {
  excecoes: readonly ExcecaoDeJornada[]
}

const Excecao = ({ tipo, gravidade, funcionarioNome, data, oQue, comoResolver, base }: ExcecaoDeJornada) => (
  <li className="flex flex-col gap-0.5 py-2 first:pt-0">
    <p className="flex flex-wrap items-center gap-x-2 gap-y-1">
      <Selo tom={gravidade === 'alta' ? 'grave' : 'atencao'}>{ROTULOS_DAS_EXCECOES[tipo]}</Selo>
      <b className="font-semibold">{funcionarioNome}</b>
      <span className="text-slate-600 tabular-nums">{diaBr(data)}</span>
    </p>
    <p>{oQue}</p>
    <p className="text-slate-600">
      <b className="font-medium">O que fazer:</b> {comoResolver}
    </p>
    {base && <p className="text-xs text-slate-600">{base}</p>}
  </li>
)

/**
 * Limits how many items are drawn, not how many are counted: with 250 exceptions the title says
 * 250, the list holds 200 and the closing note tells how to reach the others.
 */
const MAXIMO_A_VISTA = 200

/**
 * The slice takes the first items in the order received, so the caller decides which ones survive
 * the cut. The key joins person, day and kind, which must not repeat together within the list.
 */
export function QuadroDeExcecoes({ excecoes }: Props) {
  if (!excecoes.length) return null
  const lista = (
    <>
      <ul aria-label="Exceções de jornada" className="divide-y divide-slate-100 text-sm">
        {excecoes.slice(0, MAXIMO_A_VISTA).map(excecao => (
          <Excecao key={`${excecao.funcionarioId} ${excecao.data} ${excecao.tipo}`} {...excecao} />
        ))}
      </ul>
      {excecoes.length > MAXIMO_A_VISTA && (
        <p className="pt-2 text-sm text-slate-600">
          Mostrando as {MAXIMO_A_VISTA} primeiras de {excecoes.length}. Estreite o período ou escolha uma pessoa para
          ver o resto — a lista não foi cortada por acaso.
        </p>
      )}
    </>
  )
  return (
    <AlertaRecolhivel
      titulo={`${quantidadeComNome(excecoes.length, 'dia precisa', 'dias precisam')} de conferência`}
      resumo={contarExcecoes(excecoes)
        .map(({ n, rotulo }) => `${n}× ${rotulo.toLowerCase()}`)
        .join(' · ')}
    >
      {lista}
    </AlertaRecolhivel>
  )
}
