/*
 * Explains the two-weekly-rests rule to someone who cannot change schedules in bulk, and tells
 * them what has to happen next. The figures come from one summary of the assignments as of today,
 * which also decides whether the notice appears at all. The paragraphs on failing assignments and
 * on those that depend on a collective agreement come and go with their counts, while the guidance
 * and the legal caveats stay for as long as the notice is shown.
 */
import { useMemo } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import {
  LIMINAR_DO_STF,
  resumoDosRepousos,
  TITULO_DOS_DOIS_REPOUSOS,
  textoDasEscalasQueCabem,
} from '../jornada/escalaLei'
import type { Lotacao } from '../tipos'

/** Para quem não pode mudar as escalas em lote, e por isso não tem o cartão que as ajusta. */
export function AvisoDosDoisRepousos({ escalas }: { escalas: readonly Lotacao[] }) {
  // Taken outside the memo and listed as a dependency, so a render after midnight recalculates and
  // can move the heading from "A partir de" to "Desde".
  const dia = hoje()
  // The memo compares escalas by reference: a caller that builds a new array on each render makes
  // it recalculate each time. It also has to stay above the early return, since hooks must run in
  // the same order on every render.
  const resumo = useMemo(() => resumoDosRepousos(escalas, dia), [escalas, dia])
  // The summary decides this, not the counts below: with both at zero and mostrar true, the
  // heading and the guidance still appear.
  if (!resumo.mostrar) return null
  // Two separate counts, tested with "> 0" because React would print a bare 0 on the page. With 3
  // and 0, the first paragraph shows and the second does not.
  const { lotacoesQueDescumprem: fora, lotacoesQueDependemDaConvencao: naMedia } = resumo
  return (
    <Aviso>
      <section aria-label={TITULO_DOS_DOIS_REPOUSOS} className="flex flex-col gap-1.5">
        <h2 className="font-semibold">
          {resumo.jaValendo ? 'Desde' : 'A partir de'} {diaBr(resumo.vigenteDe)}, todo empregado tem direito a dois dias
          de repouso por semana
        </h2>
        {fora > 0 && (
          <p>
            <strong>{pluralizar(fora, 'lotação fica', 'lotações ficam')} fora</strong> (
            {pluralizar(resumo.pessoasQueDescumprem, 'pessoa', 'pessoas')}):{' '}
            {resumo.porEscala.map(({ tipo, lotacoes }) => `${lotacoes} em ${tipo}`).join(', ')} — escalas com menos de 2
            repousos por semana (EC 141/2026, art. 7º XV). Nelas não basta encurtar o horário: é preciso mudar a escala.
            As que cabem: {textoDasEscalasQueCabem()}.
          </p>
        )}
        {naMedia > 0 && (
          <p>
            {pluralizar(naMedia, 'lotação dá', 'lotações dão')} 2 repousos na média, mas com semanas de menos: só valem
            se a convenção ou o acordo coletivo distribuir os repousos assim.
          </p>
        )}
        <p>
          <strong>O que fazer:</strong> quem pode alterar as escalas em lote tem nesta tela o cartão "Ajustar as escalas
          ao limite". Nele, as que precisam mudar vêm juntas, com uma proposta de 5x2 que se confere e aplica de uma
          vez, com a data em que a escala nova começa. Quem decide a escala nova é a empresa (ou a convenção coletiva).
          O sistema só avisa: nada é travado.
        </p>
        <p className="text-xs leading-4">
          {resumo.dataAConfirmar &&
            'A data ainda está a confirmar com o contador: a emenda diz "2 meses após a publicação", sem regra de contagem. '}
          Pela liminar do STF de 12/11/2026, a convenção pode combinar a distribuição dos repousos, garantidos os dois.{' '}
          {LIMINAR_DO_STF.aviso} O Ministério do Trabalho ainda vai publicar a regra de aplicação do repouso (Decreto
          13.173, art. 4º).
        </p>
      </section>
    </Aviso>
  )
}
