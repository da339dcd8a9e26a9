/*
 * Shows what must be looked at before the 2027 tax change, as a stack of collapsible alerts.
 * AvisosDaReforma reads contracts, closings, companies and settings through hooks, derives the
 * warnings and the cost estimate from them, and passes each result to the alert that displays it.
 * Alerts with nothing to say are not drawn. The one about typed PIS/COFINS/CSLL percentages can
 * also change data, after a confirmation and only for someone allowed to edit.
 */
import { useMemo, useState } from 'react'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { hoje } from '@/data/calendario/fuso'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { AlertaRecolhivel } from '@/data/ui/avisos/AlertaRecolhivel'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { useServicosFiscais } from '../fiscal/useServicosFiscais'
import { aliquotasIbsCbsDoAno } from '../retencoes/parametrosLegais'
import type { ComRegra } from '../retencoes/regra'
import type { Contrato } from '../tipos'
import { passarContratosParaALei } from './passarContratosParaALei'
import { avisoEmCartaz, avisosDaReforma, type EstimativaDaReforma, estimativaCbsIbs2027 } from './reforma'

const Linhas = ({ linhas }: { linhas: { id: string; texto: string; valor: string }[] }) => (
  <ul className="max-h-64 max-w-3xl divide-y divide-slate-100 overflow-y-auto">
    {linhas.map(({ id, texto, valor }) => (
      <li key={id} className="flex justify-between gap-4 py-1">
        <span className="min-w-0">{texto}</span>
        <span className="shrink-0 tabular-nums">{valor}</span>
      </li>
    ))}
  </ul>
)

/**
 * Lists the retention rules that still carry a typed percentage, from contracts and from the
 * environment's default, and offers to move them all at once.
 */
function AvisoDoPcc({ avisos, contratos }: { avisos: ReturnType<typeof avisosDaReforma>; contratos: Contrato[] }) {
  const [{ ator }, avisar] = [useAuth(), useToast()]
  const [gravando, setGravando] = useState(false)
  const { contratosComPcc, ambienteComPcc } = avisos
  // Compared with null and not by truthiness, so a default of 0% still gets its row. Three
  // contracts plus the default make four rules in the title and in the question.
  const padrao = ambienteComPcc === null ? [] : [{ id: 'padrao', rotulo: 'Padrão do ambiente', pct: ambienteComPcc }]
  const todos = [...contratosComPcc, ...padrao]
  // This exit must stay below the hooks: React needs them called in the same order on every
  // render.
  if (!todos.length) return null

  async function passar(porUid: string) {
    const confirmou = await pedirConfirmacao({
      titulo: `Passar ${pluralizar(todos.length, 'regra', 'regras')} a seguir a lei?`,
      tom: 'atencao',
      mensagem: 'O percentual digitado sai, e passa a valer o da lei no dia de cada pagamento.',
      confirmar: 'Seguir a lei',
    })
    if (!confirmou) return
    // Set only after the confirmation, so backing out leaves the button enabled. While it is true
    // the button is disabled, which prevents a second run.
    setGravando(true)
    // The warnings carry just id, label and percentage, while passarContratosParaALei takes whole
    // contracts, so they are picked again from the full list by id. The environment's default has
    // no contract and goes as a separate flag.
    const ids = new Set(contratosComPcc.map(({ id }) => id))
    const { ok, texto } = await passarContratosParaALei(
      contratos.filter(({ id }) => ids.has(id)),
      padrao.length > 0,
      porUid,
    )
    setGravando(false)
    avisar(texto, ok ? 'success' : 'error')
  }

  return (
    <AlertaRecolhivel
      titulo={`PIS/COFINS/CSLL com percentual digitado em ${pluralizar(todos.length, 'regra de retenção', 'regras de retenção')}`}
      resumo="Nos pagamentos a partir de 01/01/2027 o cliente só retém a CSLL, de 1%."
      acoes={
        ator &&
        atorPode(ator, 'editar') && (
          <Botao variante="escritorio" disabled={gravando} onClick={() => passar(ator.uid)}>
            Passar a seguir a lei
          </Botao>
        )
      }
    >
      <Linhas linhas={todos.map(({ id, rotulo, pct }) => ({ id, texto: rotulo, valor: percentualEmTexto(pct) }))} />
    </AlertaRecolhivel>
  )
}

function AvisoDaEstimativa({ estimativa }: { estimativa: EstimativaDaReforma }) {
  const { contratos, absorvidoNoMesCentavos, cbsEstimada, doSimples, semRegime } = estimativa
  // With no contract in the estimate the whole alert disappears, including the notes on Simples
  // companies and on missing regimes.
  if (!contratos.length) return null
  // An unknown rate reaches the formatter as NaN, so it is not passed off as a real 0%.
  const pct = (valor: number | null) => percentualEmTexto(valor ?? Number.NaN)
  // The subtraction behind the CBS rate is spelled out only when the rate is an estimate.
  const origem = cbsEstimada
    ? ` (estimada: ${pct(estimativa.referenciaTcuPct)} do TCU menos ${pct(estimativa.reducaoPct)})`
    : ''
  // The title shows the size without the sign and puts the direction in words: -150000 cents reads
  // as R$ 1.500,00 "a menos", while zero falls under "a mais". The rows keep their sign, so
  // savings and extra costs can be told apart per contract.
  return (
    <AlertaRecolhivel
      titulo={`Sem rever os preços, 2027 custa ${formatarCentavos(Math.abs(absorvidoNoMesCentavos))} a ${absorvidoNoMesCentavos < 0 ? 'menos' : 'mais'} de tributo por mês`}
      resumo={`CBS de ${pct(estimativa.cbsPct)}${origem} e IBS de ${pct(estimativa.ibsPct)} sobre o valor sem o ISS de ${pct(estimativa.issPctConsiderado)}, contra o PIS e a COFINS de 2026.`}
    >
      <Linhas
        linhas={contratos.map(({ id, rotulo, empresa, absorvidoCentavos }) => ({
          id,
          texto: `${rotulo} — ${empresa}`,
          valor: formatarCentavos(absorvidoCentavos),
        }))}
      />
      {doSimples > 0 && <p>Fora da conta: {pluralizar(doSimples, 'contrato', 'contratos')} de empresa do Simples.</p>}
      {semRegime.length > 0 && <p>Sem o regime da empresa no cadastro: {semRegime.join('; ')}.</p>}
    </AlertaRecolhivel>
  )
}

/** O que o financeiro tem de rever na virada de 2027. */
export function AvisosDaReforma() {
  // Read on every render and listed among the memo's dependencies, so the first render after
  // midnight recalculates the warnings.
  const dia = hoje()
  const baseLegal = useFonteDaBase()
  const contratos = useCollection('contratos').data
  const { data: encerramentos, ...lidos } = useCollection('contratos_encerramentos')
  // Sem os encerramentos, o contrato que acabou contaria como se chegasse a 2027.
  const sabeDosContratos = !lidos.carregando && !lidos.erro
  const empresas = useCollection('empresas').data
  const retencoesDoAmbiente = useDoc<ComRegra & { id: string }>('config', 'dp').data?.retencoes
  const { config, carregando, ilegivel } = useServicosFiscais()
  // The rate in the legal base comes first, and the one typed in the fiscal settings is used only
  // while the base has none. A 0 in the base counts as a rate and is kept.
  const cbsPct2027 = aliquotasIbsCbsDoAno(2027, baseLegal).cbsPct ?? config.ibscbs.cbsPct2027
  const avisos = useMemo(
    () => avisosDaReforma({ hoje: dia, contratos, encerramentos, empresas, retencoesDoAmbiente, cbsPct2027 }),
    [dia, contratos, encerramentos, empresas, retencoesDoAmbiente, cbsPct2027],
  )
  // Unlike the warnings above, the estimate gets the legal base itself and not cbsPct2027, so a
  // rate typed in the settings does not reach it through these arguments.
  const estimativa = useMemo(
    () => estimativaCbsIbs2027({ contratos, encerramentos, empresas }, baseLegal),
    [contratos, encerramentos, empresas, baseLegal],
  )
  // If no alert is drawn the div has no children, and `empty:hidden` then takes it out of the
  // layout. The alert about the missing CBS rate also waits for the settings to load and be
  // readable, since until then a missing rate proves nothing. The FAP is shown with four decimals
  // and a comma: 1.25 becomes 1,2500.
  return (
    <div className="flex flex-col gap-2 empty:hidden">
      {sabeDosContratos && <AvisoDoPcc avisos={avisos} contratos={contratos} />}
      {avisos.fapDe2026.length > 0 && (
        <AlertaRecolhivel
          titulo="O FAP muda em janeiro"
          resumo="Confira o de 2027 de cada empresa e atualize o cadastro dela na virada."
        >
          <Linhas
            linhas={avisos.fapDe2026.map(({ id, nome, fap }) => ({
              id,
              texto: nome,
              valor: fap.toFixed(4).replace('.', ','),
            }))}
          />
        </AlertaRecolhivel>
      )}
      {avisos.cbsSemNumero && !carregando && !ilegivel && (
        <AlertaRecolhivel
          titulo="A CBS de 2027 ainda não tem alíquota"
          resumo="Quando for publicada, informe-a em Configuração fiscal → IBS/CBS."
        />
      )}
      {sabeDosContratos && avisoEmCartaz('estimativa', dia) && <AvisoDaEstimativa estimativa={estimativa} />}
    </div>
  )
}
