/*
 * Compares the month's payroll with the previous one and lists who and what stands out. The
 * comparison is computed once per preview and, when the months cannot be compared, a short
 * explanation takes its place. Otherwise people outside the expected range or gone without
 * explanation set the summary and the tone, while arrivals, explained departures and changed pay
 * items are shown as information. The lists go through one generic block that receives the items
 * and a function to draw them.
 */
import { Info, TriangleAlert } from 'lucide-react'
import { type ReactNode, useMemo } from 'react'
import { mesBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { compararComOMesAnterior } from '../checkupDoMes'
import { type ComparacaoDosMeses, type GrupoDeVerba, variacaoEmTexto } from '../compararMeses'
import { SecaoRecolhivel } from '../SecaoRecolhivel'
import type { Previa } from '../tipos'
import { ListaCurta } from './ListaCurta'

interface PropsDoBloco<T> {
  titulo: string
  /**
   * Without a colour the block is a warning, with an amber triangle; 'azul' marks it as plain
   * information.
   */
  cor?: 'azul'
  itens: readonly T[]
  children: (item: T) => ReactNode
}

function BlocoDaComparacao<T>({ titulo, cor, itens, children }: PropsDoBloco<T>) {
  // An empty list removes the block with its heading, so callers can pass their lists without
  // checking them and no "(0)" appears.
  if (!itens.length) return null
  return (
    <div>
      <h3 className="flex items-center gap-1.5 font-semibold">
        {cor ? (
          <Info aria-hidden size={15} className="text-indigo-600" />
        ) : (
          <TriangleAlert aria-hidden size={15} className="text-amber-600" />
        )}
        {titulo} ({itens.length})
      </h3>
      <div className="mt-1 pl-5 tabular-nums">
        <ListaCurta itens={itens}>{children}</ListaCurta>
      </div>
    </div>
  )
}

/**
 * How many pay items are shown under a person outside the range; with 5 differences, the first 3
 * appear, in the order `porVerba` gives them.
 */
const VERBAS_A_VISTA = 3

/**
 * The line shows how many people and the amount; the names stay in the tooltip so the list keeps
 * to one short entry per item.
 */
const daVerba = ({ rotulo, quantos, centavos, nomes }: GrupoDeVerba) => (
  <span title={nomes.join(', ')}>
    {rotulo}: {pluralizar(quantos, 'pessoa', 'pessoas')}, {formatarCentavos(centavos)}
  </span>
)

/** Só se juntam com a seção aberta. */
function VerbasQueMudaram({ comparacao }: { comparacao: Extract<ComparacaoDosMeses, { comparavel: true }> }) {
  // The gathering happens on this call, not when the months are compared, and the memo avoids
  // repeating it while the comparison is the same object.
  const { novas, queSumiram } = useMemo(() => comparacao.verbasQueMudaram(), [comparacao])
  return (
    <>
      <BlocoDaComparacao titulo="Verbas novas" cor="azul" itens={novas}>
        {daVerba}
      </BlocoDaComparacao>
      <BlocoDaComparacao titulo="Verbas que sumiram" cor="azul" itens={queSumiram}>
        {daVerba}
      </BlocoDaComparacao>
    </>
  )
}

export function ComparacaoComOMesAnterior({ previa }: { previa: Previa }) {
  // Depends on the whole preview object: a new one recomputes everything, while the same one
  // returns the same comparison, on which the memo of the pay items relies.
  const comparacao = useMemo(() => compararComOMesAnterior(previa.contexto, previa), [previa])
  const titulo = `Comparação com ${mesBr(comparacao.competenciaAnterior)}`
  // This check also narrows the type, so the lists below can be read only after it.
  if (!comparacao.comparavel)
    return (
      <SecaoRecolhivel titulo={titulo} resumo="sem o que comparar">
        <p className="text-slate-600">A comparação aparece quando o mês anterior está fechado e há gente nos dois.</p>
      </SecaoRecolhivel>
    )
  // `sairam` may hold people without a reason; they are filtered out before display, so the number
  // in that heading counts just those with one.
  const { regua, foraDaRegua, sumiramSemExplicacao, entraram, sairam } = comparacao
  // Only these two lists count as standing out. With 2 outside the range and 1 gone without
  // explanation the summary speaks of 3 people; arrivals and departures alone leave it at 'ninguém
  // destoa'.
  const destoam = foraDaRegua.length + sumiramSemExplicacao.length
  return (
    <SecaoRecolhivel
      titulo={titulo}
      resumo={destoam ? pluralizar(destoam, 'pessoa destoa', 'pessoas destoam') : 'ninguém destoa'}
      tom={destoam ? 'atencao' : undefined}
    >
      <p className="text-slate-600">{regua.explicacao}</p>
      <BlocoDaComparacao titulo="Sumiram sem explicação" itens={sumiramSemExplicacao}>
        {({ funcionarioNome, liquido }) => `${funcionarioNome}: recebeu ${formatarCentavos(liquido)}`}
      </BlocoDaComparacao>
      <BlocoDaComparacao titulo="Fora da faixa" itens={foraDaRegua}>
        {({ funcionarioNome, de, para, variacaoPct, proporcional, porVerba }) => (
          <>
            <b className="font-medium">{funcionarioNome}</b>: de {formatarCentavos(de)} para {formatarCentavos(para)} (
            {variacaoEmTexto(variacaoPct)}
            {proporcional && ', em mês cheio'})
            <span className="block text-xs text-slate-600">
              {porVerba()
                .slice(0, VERBAS_A_VISTA)
                .map(({ rotulo, diferenca }) => `${rotulo} ${diferenca > 0 ? '+' : ''}${formatarCentavos(diferenca)}`)
                .join(' · ')}
            </span>
          </>
        )}
      </BlocoDaComparacao>
      <div className="grid gap-3 md:grid-cols-2">
        <BlocoDaComparacao titulo="Entraram" cor="azul" itens={entraram}>
          {({ funcionarioNome, postoNome }) => `${funcionarioNome} · ${postoNome}`}
        </BlocoDaComparacao>
        <BlocoDaComparacao titulo="Saíram" cor="azul" itens={sairam.filter(({ motivo }) => motivo)}>
          {({ funcionarioNome, motivo }) => `${funcionarioNome} · ${motivo}`}
        </BlocoDaComparacao>
        <VerbasQueMudaram comparacao={comparacao} />
      </div>
    </SecaoRecolhivel>
  )
}
