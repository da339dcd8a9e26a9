/*
 * Warns that months already paid changed after closing, with one notice per month and a button
 * that puts that month in the address. It asks pessoasARever twice: first without settlements, to
 * learn which months to read them for, then with each person's last settlement, to get the final
 * list.
 */
import { onde } from '@nuvem/cliente/banco'
import { useSearchParams } from 'react-router'
import { somarMeses } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { Previa } from '../previa/tipos'
import { acertosPorPessoa, ultimoAcerto } from './acertos'
import { MESES_PAGOS_A_REVER, pessoasARever, quandoFechou } from './recados'
import { useAcertos } from './useAcertos'

/** Quem trabalha no mês aberto fica sabendo que um mês já pago mudou. */
export function MesesARever({ previa }: { previa: Previa }) {
  const [, setEndereco] = useSearchParams()
  const { competencia: competenciaAtual, contexto } = previa
  // Months compare as text, and the current one is excluded. The -01 only gives somarMeses a full
  // day; slice takes the month back.
  const { data: recados, erro: dosRecados } = useCollection(
    'recados_do_mes_fechado',
    onde('competencia', '>=', somarMeses(`${competenciaAtual}-01`, -MESES_PAGOS_A_REVER).slice(0, 7)),
    onde('competencia', '<', competenciaAtual),
  )
  const comRecado = { recados, competenciaAtual, fechadoEm: quandoFechou(contexto) }
  const meses = pessoasARever({ ...comRecado, ultimoLancamentoDaOrigem: () => null }).map(mes => mes.competencia)
  const { acertos, erro: dosAcertos } = useAcertos(meses)
  const erro = dosRecados ?? dosAcertos
  if (erro)
    return <Aviso>Não consegui conferir se algum mês já pago mudou depois do fechamento ({motivoDoErro(erro)}).</Aviso>
  // Nothing shows before the settlements arrive, so no notice appears only to be withdrawn by the
  // second pass.
  if (!acertos) return null
  const doMes = new Map(meses.map(mes => [mes, acertosPorPessoa(acertos, mes)]))
  const aRever = pessoasARever({
    ...comRecado,
    // Undefined when the person has no settlement still in force, or only ones entered by hand
    // (avulso), which ultimoAcerto skips.
    ultimoLancamentoDaOrigem: (mes, id) => ultimoAcerto(doMes.get(mes)?.get(id)),
  })
  return aRever.map(({ competencia, pessoas }) => (
    <Aviso
      key={competencia}
      acoes={
        <Botao variante="escritorio" onClick={() => setEndereco({ mes: competencia })}>
          Rever {mesBr(competencia)}
        </Botao>
      }
    >
      {pluralizar(pessoas.length, 'pessoa teve', 'pessoas tiveram')} mudança em {mesBr(competencia)} depois do
      fechamento.
    </Aviso>
  ))
}
