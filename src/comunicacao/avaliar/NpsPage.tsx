/*
 * Shows a form that records a 0 to 10 score for a post, beside the list of scores within a period.
 * The two halves share no state: the form adds a record to `feedbacks`, and the list receives it
 * through its own reading of that collection. The posts are read once by the page and serve both
 * the form's selector and the names in the list. The chosen period is checked first, then becomes
 * the limits of the query, and the records that arrive are filtered again, sorted and coloured by
 * score.
 */
import { onde } from '@nuvem/cliente/banco'
import { Star } from 'lucide-react'
import { type FormEvent, useMemo, useState } from 'react'
import { agoraEmISO, dentroDoPeriodo, limitesDoPeriodo } from '@/data/calendario/fuso'
import { formatarData } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { addItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { corDoTexto } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useEsperaDaRede } from '@/data/ui/formulario/useEsperaDaRede'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoValido } from '@/data/ui/listas/periodo'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, Painel, SecaoDaPagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import type { Posto } from '@/escalas/tipos'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { MAIOR_NOTA, NOTAS, tomDaNota } from './notas'
import type { AvaliacaoDoPosto } from './tipos'

/**
 * Both the first state of the form and the one it returns to after a save. The score starts at 10,
 * so the post is the only thing that can be missing, and submitting without touching the scale
 * records a 10.
 */
const EM_BRANCO = { postoId: '', nota: MAIOR_NOTA }

function NovaAvaliacao({ postos }: { postos: readonly Posto[] }) {
  const [form, setForm] = useState<Pick<AvaliacaoDoPosto, 'postoId' | 'nota'>>(EM_BRANCO)
  const { gravar, gravando } = useGravacao({ frase: () => 'Erro ao salvar avaliação.' })
  // The rule yields a message while no post is chosen and `false` once there is one. The score
  // needs no rule, since the buttons offer only the values of `NOTAS`.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    postoId: !form.postoId && 'Escolha o posto avaliado.',
  }))

  async function registrar(evento: FormEvent) {
    evento.preventDefault()
    // A truthy answer means something is missing: the function ends here and nothing is written.
    if (cobrarErros()) return
    // The text returned by this function is the success message that appears on screen, so it must
    // be returned only after the write has been awaited.
    const salvar = async () => {
      // The date is taken at the moment of saving, not when the form was opened. The `satisfies`
      // makes the compiler demand every field of the evaluation except the id, which the form does
      // not have.
      await addItem('feedbacks', { ...form, data: agoraEmISO() } satisfies Omit<AvaliacaoDoPosto, 'id'>)
      return 'Avaliação NPS registrada!'
    }
    // The form is cleared only when the save succeeded; after a failure the post and the score
    // stay as they were, ready for another attempt.
    if (await gravar(salvar)) setForm(EM_BRANCO)
  }
  return (
    <SecaoDaPagina>
      <form data-sem-aviso onSubmit={registrar} className="flex flex-col gap-4">
        <CampoForm label="Posto" required error={erros.postoId}>
          <Selecao
            ordenar
            buscar
            opcoes={postos}
            vazio="Posto avaliado..."
            semOpcoes={SEM_CADASTRO.posto}
            value={form.postoId}
            aoEscolher={postoId => setForm({ ...form, postoId })}
          />
        </CampoForm>
        <GrupoForm label="Nota (0 a 10)">
          <div className="flex flex-wrap gap-1.5">
            {NOTAS.map(nota => (
              <button
                key={nota}
                type="button"
                aria-pressed={form.nota === nota}
                onClick={() => setForm({ ...form, nota })}
                className={juntarClasses(
                  'alvo-quadrado rounded-md border text-sm font-medium tabular-nums transition-colors',
                  form.nota === nota
                    ? 'border-marca-600 bg-marca-600 text-white'
                    : 'border-slate-300 bg-white text-slate-700 hover:bg-slate-50',
                )}
              >
                {nota}
              </button>
            ))}
          </div>
        </GrupoForm>
        <div className="flex flex-wrap items-center gap-3">
          <Botao type="submit" disabled={gravando}>
            {gravando ? 'Salvando...' : 'Registrar NPS'}
          </Botao>
          <span role="status" className="text-sm text-amber-800">
            {useEsperaDaRede(gravando)}
          </span>
        </div>
      </form>
    </SecaoDaPagina>
  )
}

/**
 * ISO dates written in the same format sort correctly as text, and comparing `b` with `a` puts the
 * newest first. A record without a date counts as empty text and goes to the end.
 */
const maisNovas = (a: AvaliacaoDoPosto, b: AvaliacaoDoPosto) => (b.data ?? '').localeCompare(a.data ?? '')

/**
 * The list has separate states that must not be mixed. The skeleton appears only while loading
 * with no rows to show, so rows already present stay visible. The "nothing found" message needs a
 * finished load, no error and a valid period; without that last condition a reversed period would
 * be reported as having no evaluations.
 */
export function NpsPage() {
  const { data: postos } = useCollection('postos')
  const [periodo, setPeriodo] = usePeriodoRapido()
  const valido = periodoValido(periodo)
  // Hooks must run on every render, so an invalid period does not skip the reading below: it swaps
  // the collection for `semColecao`, and these blank limits only keep the arguments in shape.
  const limites = valido ? limitesDoPeriodo(periodo) : { de: '', ate: '' }
  const { data, carregando, erro } = useCollection(
    valido ? 'feedbacks' : semColecao,
    onde('data', '>=', limites.de),
    onde('data', '<=', limites.ate),
  )
  // Taken out of the object so that the memo below depends on the two values and not on the
  // identity of `periodo`.
  const { de, ate } = periodo
  // An invalid period gives an empty list whatever `data` holds. `filter` creates a new array, so
  // the sort that follows does not reorder the one owned by the reading hook.
  const avaliacoes = useMemo(
    () => (valido ? data.filter(um => dentroDoPeriodo(um.data, { de, ate })).sort(maisNovas) : []),
    [data, valido, de, ate],
  )
  // Indexed once per change of the posts, so that each row finds its name without searching the
  // whole list. A post that is no longer there shows as "Posto".
  const nomes = useMemo(() => mapaPorId(postos), [postos])
  // Only exactly one takes the singular: 1 gives "1 avaliação", while 0 and 2 give "avaliações".
  const quantas = `· ${avaliacoes.length} ${avaliacoes.length === 1 ? 'avaliação' : 'avaliações'} no período`
  return (
    <Pagina>
      <TituloDaPagina subtitulo="A nota que cada cliente dá ao serviço no posto dele." />
      <div className="grid items-start gap-4 lg:grid-cols-[22rem_minmax(0,1fr)]">
        <NovaAvaliacao postos={postos} />
        <div className="flex min-w-0 flex-col gap-3">
          <PeriodoRapido
            valor={periodo}
            aoMudar={setPeriodo}
            complemento={carregando ? '· carregando…' : erro ? '' : quantas}
          />
          {erro && <Aviso gravidade="impede">{mensagemDeErro(erro)}</Aviso>}
          <Painel>
            {carregando && !avaliacoes.length && (
              <div className="p-4">
                <Esqueleto linhas={5} altura="h-10" />
              </div>
            )}
            <ul aria-label="Avaliações" className="divide-y divide-slate-200">
              {avaliacoes.map(({ id, postoId, nota, data: em }) => {
                // The star and the number take the same colour, so a 9 shows both in the `ok` tone
                // and a 6 shows both in `grave`.
                const cor = corDoTexto[tomDaNota(nota)]
                return (
                  <li key={id} className="flex items-center gap-3 px-4 py-2.5">
                    <Star aria-hidden size={18} className={juntarClasses('shrink-0', cor)} />
                    <span className="min-w-0 flex-1">
                      <span className="block truncate font-medium text-slate-900">
                        {nomes.get(postoId)?.nome ?? 'Posto'}
                      </span>
                      <span className="block text-xs text-slate-600 tabular-nums">{formatarData(em)}</span>
                    </span>
                    <span className={juntarClasses('text-2xl font-semibold tabular-nums', cor)}>{nota}</span>
                  </li>
                )
              })}
            </ul>
            {!carregando && !erro && valido && !avaliacoes.length && (
              <MensagemVazia message="Nenhuma avaliação neste período. Para ver mais para trás, escolha 30 ou 60 dias, ou as datas." />
            )}
          </Painel>
        </div>
      </div>
    </Pagina>
  )
}
