/*
 * Lets the user set the tax percentage on revenue, by typing it or by taking the total of one of
 * the compared regimes. Both routes call mudar with a number, and the value returns through
 * tributoPct, so no state is kept here. When that field is locked, the input is disabled and the
 * regime cards disappear, leaving the note about IBS and CBS.
 */
import { hoje } from '@/data/calendario/fuso'
import { notaDaTrava } from '@/data/contador/CampoGerenciado'
import type { TravaDosCampos } from '@/data/contador/useTravaDosCampos'
import { percentualEmTexto } from '@/data/texto/numeros'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoPercentual } from '@/data/ui/formulario/CampoPercentual'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { semPisCofins } from '@/faturamento/retencoes/parametrosLegais'
import { familiaDoCargo } from '@/faturamento/tributos/familias'
import { compararRegimes, ibsCbsDoAno } from '@/faturamento/tributos/tributosDoRegime'
import type { FuncaoDaPlanilha } from './tipos'

interface Props {
  tributoPct: number
  funcoes: readonly FuncaoDaPlanilha[]
  trava: TravaDosCampos
  mudar: (tributoPct: number) => void
}

export function CamposDosTributos({ tributoPct, funcoes, trava, mudar }: Props) {
  const dia = hoje()
  // The note speaks of the current year once semPisCofins accepts the day, and of the following
  // year until then. For a day in 2026, false gives 2027 and true gives 2026.
  const ano = Number(dia.slice(0, 4)) + (semPisCofins(dia) ? 0 : 1)
  // Rows with a blank name add nothing, because flatMap dissolves the empty array. Repeated
  // families are not removed here.
  const familias = funcoes.flatMap(({ funcao }) => (funcao.trim() ? familiaDoCargo(funcao) : []))
  // Only null means there is no published rate; a rate of 0 is still written as a percentage.
  const porFora = ibsCbsDoAno(ano).map(({ rotulo, pct }) =>
    pct === null ? `${rotulo}, ainda sem alíquota publicada` : `${rotulo} de ${percentualEmTexto(pct)}`,
  )
  // In a regime card the impediment takes the place of the breakdown, and with neither of them the
  // card says the rate is not published. Its button is disabled in those two cases and also when
  // the total equals tributoPct, which is how the card shows it is in use. That match is by number
  // alone, so two regimes with the same total would both appear in use.
  return (
    <>
      <GradeDoFormulario>
        <CampoForm label="Tributos sobre o faturamento" hint={notaDaTrava(trava, 'tributoPct')}>
          <CampoPercentual value={tributoPct} disabled={trava.travado('tributoPct')} aoMudar={mudar} />
        </CampoForm>
      </GradeDoFormulario>
      {!trava.travado('tributoPct') && (
        <ul className="grid gap-2 sm:grid-cols-3">
          {compararRegimes(familias, undefined, { dia }).map(({ regime, rotulo, totalPct, parcelas, impedimento }) => (
            <li key={regime} className="flex flex-col gap-1 rounded-lg border border-slate-200 p-3 text-sm">
              <span className="font-medium text-slate-900">
                {rotulo}
                {parcelas.length > 0 && `: ${percentualEmTexto(totalPct)}`}
              </span>
              <span className="flex-1 text-xs text-slate-600">
                {impedimento ??
                  (parcelas.map(parcela => `${parcela.rotulo} ${percentualEmTexto(parcela.pct)}`).join(' · ') ||
                    'A alíquota deste ano ainda não foi publicada.')}
              </span>
              <Botao
                variante="secundario"
                disabled={!!impedimento || !parcelas.length || totalPct === tributoPct}
                aria-label={`Usar os tributos de ${rotulo}`}
                onClick={() => mudar(totalPct)}
              >
                {totalPct === tributoPct ? 'Em uso' : 'Usar'}
              </Botao>
            </li>
          ))}
        </ul>
      )}
      <NotaDoFormulario>
        Em {ano}, por fora do preço (menos no Simples): {porFora.join(' e ')}.
      </NotaDoFormulario>
    </>
  )
}
