/*
 * Lets the user repeat day changes over the coming months: which days, at what rhythm, until when,
 * and whether holidays are skipped. The component keeps no state of its own. Each control sends
 * the field it changes to repeticao.mudar, and the resulting plan and days are read back from the
 * same object. The plan is then listed date by date, and unticking a line puts its date in
 * desmarcados, leaving the rest of the choices as they were.
 */
import { type Dia, diaDaSemana } from '@/data/calendario/dias'
import { DIAS_DA_SEMANA_CURTOS, diaBr, diaEMes } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { Atalho } from '../jornada/Atalho'
import { CartoesDeEscolha, ParteOpcional } from './campos'
import { type ItemDaRepeticao, MAXIMO_DE_SEMANAS } from './repeticao'
import type { Repeticao } from './useRepeticao'

/**
 * The literals kept by `as const` let CartoesDeEscolha infer the exact union for the mode, so
 * mudar gets one of the three values and not a loose string. Just 'semanas' opens the extra field
 * for the number of weeks.
 */
const MODOS = [
  { valor: 'semanas', titulo: 'Por semanas', explicacao: 'No mesmo dia da semana.' },
  { valor: 'dia-do-mes', titulo: 'No dia do mês', explicacao: 'Todo dia 10, por exemplo.' },
  { valor: 'posicao-no-mes', titulo: 'Na mesma posição', explicacao: 'Toda 2ª terça, por exemplo.' },
] as const

/**
 * Switches a date in or out and returns a new array, leaving the one held in the choices
 * untouched. With ['2027-01-10'], toggling that date gives [], and toggling it again brings it
 * back. It serves both desmarcados and invertidos.
 */
const alternado = (dias: readonly Dia[], dia: Dia) =>
  dias.includes(dia) ? dias.filter(d => d !== dia) : [...dias, dia]

/**
 * A line is ticked unless its date is in desmarcados, so dates that enter the plan after a change
 * of rhythm start ticked, without anything having to register them.
 */
function LinhaDoPlano({ item, repeticao }: { item: ItemDaRepeticao; repeticao: Repeticao }) {
  const { data, trabalha, motivo, aviso, diasSeguidos } = item
  const { desmarcados } = repeticao.escolhas
  const quando = (
    <b className="mr-2 font-medium tabular-nums">
      {data ? `${DIAS_DA_SEMANA_CURTOS[diaDaSemana(data)]} ${diaBr(data)}` : '—'}
    </b>
  )
  // A skipped item has no checkbox, since there is nothing to untick; it shows its reason instead.
  // Its date may be empty, and then a dash stands in its place.
  if (item.estado === 'pula')
    return (
      <p className="py-2 pl-6.5 text-sm text-slate-600">
        {quando} Pula. {motivo}
      </p>
    )
  const risco = diasSeguidos && `Ficam ${diasSeguidos} dias seguidos de trabalho: a lei pede o repouso até o sétimo.`
  // Either note may be missing: a falsy diasSeguidos gives no risk sentence, and filter(Boolean)
  // drops it before the join. With both absent the result is an empty string, and no detail is
  // drawn. With diasSeguidos at 8 the note starts 'Ficam 8 dias seguidos'.
  const notas = [risco, aviso].filter(Boolean).join(' ')
  return (
    <LinhaDeMarcar
      checked={!desmarcados.includes(data)}
      aoMudar={() => repeticao.mudar({ desmarcados: alternado(desmarcados, data) })}
      detalhe={notas && <span className="text-amber-800">{notas}</span>}
    >
      {quando} {trabalha ? 'Trabalha (era folga)' : 'Folga (era trabalho)'}
    </LinhaDeMarcar>
  )
}

/**
 * With nothing to repeat, the whole section disappears, switch included. The mark on each day is
 * read from origens by object identity, so origens must hold the very objects of repetiveis; the
 * click does not touch origens but toggles the date in invertidos. An emptied weeks field becomes
 * 0 through Number(''), and 0 is shown as empty again, so the field can be cleared while typing.
 * An error in the plan replaces both the count and the list. Items without a date use their index
 * in the key, to stay distinct within the same deOnde.
 */
export function RepetirDias({ repeticao }: { repeticao: Repeticao }) {
  const { escolhas, mudar, repetiveis, origens, plano, dias } = repeticao
  if (!repetiveis.length) return null
  return (
    <ParteOpcional titulo="Repetir nos próximos meses" ligada={escolhas.ligada} aoLigar={ligada => mudar({ ligada })}>
      <fieldset className="flex flex-wrap gap-1.5">
        <legend className="mb-1 text-sm font-medium text-slate-700">Dias a repetir</legend>
        {repetiveis.map(dia => (
          <Atalho
            key={dia.data}
            marcado={origens.includes(dia)}
            onClick={() => mudar({ invertidos: alternado(escolhas.invertidos, dia.data) })}
          >
            {diaEMes(dia.data)} {dia.trabalha ? 'trabalha' : 'folga'}
          </Atalho>
        ))}
      </fieldset>
      <CartoesDeEscolha rotulo="Como repetir" opcoes={MODOS} valor={escolhas.modo} aoMudar={modo => mudar({ modo })} />
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        {escolhas.modo === 'semanas' && (
          <CampoForm label="A cada quantas semanas">
            <CampoTexto
              type="number"
              min={1}
              max={MAXIMO_DE_SEMANAS}
              value={escolhas.semanas || ''}
              aoMudar={semanas => mudar({ semanas: Number(semanas) })}
            />
          </CampoForm>
        )}
        <CampoForm label="Repetir até">
          <CampoData value={escolhas.ate} aoMudar={ate => mudar({ ate })} />
        </CampoForm>
      </GradeDoFormulario>
      <LinhaDeMarcar
        checked={escolhas.feriado === 'pular'}
        aoMudar={pular => mudar({ feriado: pular ? 'pular' : 'manter' })}
      >
        Pular os feriados
      </LinhaDeMarcar>
      {plano?.erro && <NotaDoFormulario tom="erro">{plano.erro}</NotaDoFormulario>}
      {plano && !plano.erro && (
        <>
          <NotaDoFormulario>
            {pluralizar(dias.length, 'dia entra', 'dias entram')} ao salvar;{' '}
            {pluralizar(plano.pulados, 'fica', 'ficam')} de fora.
          </NotaDoFormulario>
          <ul className="max-h-64 divide-y divide-slate-100 overflow-y-auto rounded-md border border-slate-200 px-3 empty:hidden">
            {plano.itens.map((item, i) => (
              <li key={`${item.deOnde}|${item.data || i}`}>
                <LinhaDoPlano item={item} repeticao={repeticao} />
              </li>
            ))}
          </ul>
        </>
      )}
    </ParteOpcional>
  )
}
