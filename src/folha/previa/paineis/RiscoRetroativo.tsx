/*
 * Lists the people whose risk allowance comes from the posto, with the monthly amount and an
 * estimate of what closed months left unpaid. `RiscoRetroativo` picks the people, `Estimativas`
 * loads the acertos of the months concerned, and `estimar` then fetches the stored lines and runs
 * the calculation. Reading happens in that order because the estimate needs the acertos as input.
 */
import { onde } from '@nuvem/cliente/banco'
import { useEffect, useMemo, useState } from 'react'
import { mesBr } from '@/data/calendario/textos'
import { lerComValores } from '@/data/leituras/umaVez'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { ContextoDaFolha } from '../../calculo/contexto'
import {
  type RiscoRetroativo as Estimativa,
  estimativaRetroativaDeRisco,
  inicioDaEstimativa,
  origemNoPosto,
  type PessoaComRisco,
} from '../../calculo/estimativaRetroativaDeRisco'
import type { RegistroDe } from '../../calculo/registrosDaFolha'
import type { Acertos } from '../../diferencas/acertos'
import { useAcertos } from '../../diferencas/useAcertos'
import { SecaoRecolhivel } from '../SecaoRecolhivel'
import type { Previa } from '../tipos'

/** Lê só as linhas destas pessoas, e só quando alguém abre a seção. */
async function estimar(
  { fechadas, competencia, config, baseLegal }: ContextoDaFolha,
  pessoas: readonly PessoaComRisco[],
  acertos: Acertos,
) {
  const ids = pessoas.map(({ func }) => func.id)
  // Bounds the read to the estimate's window, so older closed months are not fetched for these
  // people.
  const recentes = onde('competencia', '>=', inicioDaEstimativa(competencia))
  const guardadas = await lerComValores<RegistroDe['linhasDoMes']>(
    'folhas_fechadas_linhas',
    'funcionarioId',
    ids,
    recentes,
  )
  // Puts each stored line back under its payroll by `registroId`. A payroll with no line for these
  // people gets an empty `linhas`, not a missing one.
  const comLinhas = fechadas.map(folha => ({
    ...folha,
    linhas: guardadas.filter(({ registroId }) => registroId === folha.id).map(({ linha }) => linha),
  }))
  return estimativaRetroativaDeRisco(pessoas, { competencia, config, baseLegal }, comLinhas, acertos)
}

function Estimativas(props: { contexto: ContextoDaFolha; pessoas: readonly PessoaComRisco[] }) {
  // Freezes the props of the first render. The effect below depends on `contexto` and `pessoas`,
  // so new objects from the parent would otherwise start the whole read again; the price is that
  // later changes show only after a remount.
  const [{ contexto, pessoas }] = useState(props)
  // Three states in one value: null while reading, a string for an error message, an array for the
  // result.
  const [lido, setLido] = useState<Estimativa[] | string | null>(null)
  const { competencia: atual, fechadas } = contexto
  const meses = fechadas.map(({ competencia }) => competencia)
  // The window includes its first month and excludes the current one. The Set keeps a month closed
  // by several companies from being asked for more than once.
  const { acertos, erro } = useAcertos([
    ...new Set(meses.filter(mes => inicioDaEstimativa(atual) <= mes && mes < atual)),
  ])
  // Does nothing until `useAcertos` gives an error or the acertos, so the skeleton stays
  // meanwhile. A rejection from `estimar` ends in the same message as an error from the hook.
  useEffect(() => {
    const falhar = (falha: unknown) => setLido(mensagemDeErro(falha, 'ler os meses fechados'))
    if (erro) falhar(erro)
    else if (acertos) estimar(contexto, pessoas, acertos).then(setLido, falhar)
  }, [contexto, pessoas, acertos, erro])
  if (lido === null) return <Esqueleto />
  if (typeof lido === 'string') return <Aviso gravidade="impede">{lido}</Aviso>
  return (
    <ListaLonga itens={lido} idDe={({ funcionarioId }) => funcionarioId} className="space-y-2">
      {({ nome, origem, mensalCentavos, retroativo, totalRetroativoCentavos }) => (
        <p className="tabular-nums">
          <b className="font-medium">{nome}</b>: {formatarCentavos(mensalCentavos)} por mês, de {origem}
          {retroativo.length > 0 && (
            <span className="block text-amber-800">
              Estimativa do que os meses fechados não pagaram: {formatarCentavos(totalRetroativoCentavos)} (
              {retroativo
                .map(
                  ({ competencia, estimadoCentavos, outraDiferenca }) =>
                    `${mesBr(competencia)}: ${formatarCentavos(estimadoCentavos)}${outraDiferenca ? ', confira se já se acertou' : ''}`,
                )
                .join(' · ')}
              )
            </span>
          )}
        </p>
      )}
    </ListaLonga>
  )
}

export function RiscoRetroativo({ previa: { pessoas, competencia, contexto } }: { previa: Previa }) {
  // Memoised so that the filter runs again only when the people or the month change. It stays
  // above the early return because hooks must run on every render.
  const peloPosto = useMemo(() => pessoas.filter(pessoa => origemNoPosto(pessoa, competencia)), [pessoas, competencia])
  if (!peloPosto.length) return null
  return (
    <SecaoRecolhivel titulo="Adicional que vem do posto" resumo={pluralizar(peloPosto.length, 'pessoa', 'pessoas')}>
      <Estimativas contexto={contexto} pessoas={peloPosto} />
    </SecaoRecolhivel>
  )
}
