/*
 * Lets a user explain why equipment is missing from one line of a posto, postpone an earlier
 * explanation or close one. The same form serves explaining and postponing: `adiadaId` picks the
 * mode, and `adiada` is looked up again in `linha.promessas` on each render. On save, the form
 * passes validation, becomes a promise through `explicacaoDaFalta` and goes to `gravarPromessa`;
 * the window closes only if that write succeeds. Closing a promise writes straight away and leaves
 * the window open.
 */
import { useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import {
  dataCurtaDaFalta,
  diaDaquiA,
  faltaDaLinha,
  motivosDeFalta,
  prazoDoMotivoDeFalta,
  promessaVencida,
  rotulosDosMotivosDeFalta,
} from '../conferir/patrimonioFaltas'
import { CampoQuantidade } from '../itens/CampoQuantidade'
import type { PromessaDeFalta } from '../tipos'
import type { LinhaCruzada } from './estadoDaLinha'
import { errosDaFalta, explicacaoDaFalta } from './explicacaoDaFalta'
import { encerrarPromessa, gravarPromessa } from './gravarPosto'

interface Props {
  postoId: string
  linha: LinhaCruzada
  aoFechar: () => void
}

/**
 * The assertion relies on `motivosDeFalta` having at least one entry; with an empty list this line
 * would throw while the module loads.
 */
const PRIMEIRO_MOTIVO = motivosDeFalta[0]!.id
const JA_EXPLICADA = 'Um colega acabou de explicar esta falta. Para mudar o prazo, toque em "Adiar".'

/**
 * Keeps the promise's quantity, reason and detail, but works out the deadline again from the
 * reason and `agoraMs`. Postponing therefore starts from a fresh proposal instead of the old date.
 * A missing detail becomes an empty text so the field stays controlled.
 */
const formularioDe = ({ quantidade, motivo, detalhe }: PromessaDeFalta, agoraMs: number) => ({
  quantidade,
  motivo,
  detalhe: detalhe ?? '',
  prazo: prazoDoMotivoDeFalta(motivo, agoraMs) as Dia | '',
})

/**
 * `toSorted` works on a copy, so the line's own array keeps its order on screen. An empty list
 * gives null.
 */
const maisAntiga = (promessas: readonly PromessaDeFalta[]): PromessaDeFalta | null =>
  promessas.toSorted((a, b) => a.prazo.localeCompare(b.prazo))[0] ?? null

/** Por que falta um equipamento, e até quando ele chega. */
export function JanelaDaFalta({ postoId, linha, aoFechar }: Props) {
  const { ator } = useAuth()
  // The instant is read once, on mount, so the proposed deadlines and the limit used in validation
  // share one base however long the window stays open. `dia`, in contrast, is read again on each
  // render.
  const [agoraMs] = useState(Date.now)
  // Com tudo explicado, só resta adiar: mais uma explicação não tiraria a que venceu.
  const [adiadaId, adiarEsta] = useState(() => (linha.semJustificativa ? '' : maisAntiga(linha.promessas)?.id))
  // If the chosen promise leaves the line while the window is open, this becomes null and the
  // window goes back to explaining mode.
  const adiada = linha.promessas.find(({ id }) => id === adiadaId) ?? null
  // Runs only on mount; later switches go through `adiar`. For a new explanation the quantity
  // starts at the unexplained count but never below 1: 3 unexplained gives 3, and 0 gives 1.
  const [form, setForm] = useState(() =>
    adiada
      ? formularioDe(adiada, agoraMs)
      : {
          quantidade: Math.max(1, linha.semJustificativa),
          motivo: PRIMEIRO_MOTIVO,
          detalhe: '',
          prazo: prazoDoMotivoDeFalta(PRIMEIRO_MOTIVO, agoraMs) as Dia | '',
        },
  )
  const [erro, setErro] = useState('')
  const { gravar, gravando } = useGravacao({
    // Falls back to the generic sentence when what was thrown is not an `Error` or carries no
    // message.
    frase: falha => (falha instanceof Error && falha.message) || 'Não consegui gravar a justificativa.',
    mostrarErro: setErro,
  })
  const dia = hoje()
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaFalta(form, dia, diaDaquiA(agoraMs)))
  // Merges into the latest state instead of the rendered one, so two changes made before a render
  // do not undo each other.
  const mudar = (campos: Partial<typeof form>) => setForm(atual => ({ ...atual, ...campos }))
  const falta = faltaDaLinha(linha)

  async function justificarFalta() {
    if (cobrarErros()) return
    // `linha` is a prop and can change after opening. If the unexplained count has reached 0 by
    // now, a new explanation would cover nothing, so nothing is written and the message appears in
    // the window. Postponing skips this check because it concerns an existing promise.
    if (!adiada && !linha.semJustificativa) return setErro(JA_EXPLICADA)
    const feito = await gravar(async () => {
      // `adiada` goes along so that a postponement can be told apart from a new explanation, for
      // which it is null.
      await gravarPromessa(postoId, linha.categoria, explicacaoDaFalta(form, falta, adiada), ator)
      return 'Falta explicada.'
    })
    if (feito) aoFechar()
  }
  // Uses the same `gravar` as the main button, so `gravando` also disables the row buttons during
  // this write. The form is left as it was.
  const encerrar = (promessa: PromessaDeFalta) =>
    gravar(async () => {
      await encerrarPromessa(promessa)
      return 'A explicação deixou de valer.'
    })
  // Switches the open form to this promise. Both state changes are needed: the id sets the mode
  // and the label of the main button, and the form takes the promise's values, replacing whatever
  // had been typed.
  function adiar(promessa: PromessaDeFalta) {
    adiarEsta(promessa.id)
    mudar(formularioDe(promessa, agoraMs))
  }

  return (
    <Janela
      open
      title={`Falta ${linha.categoria}`}
      subtitulo={`${linha.real} de ${linha.previsto} no posto`}
      aoFechar={aoFechar}
      principal={{ rotulo: adiada ? 'Adiar' : 'Explicar', gravando, aoClicar: justificarFalta }}
    >
      <div className="flex flex-col gap-4">
        {linha.promessas.length > 0 && (
          <ul className="divide-y divide-slate-100 rounded-lg border border-slate-200 text-sm">
            {linha.promessas.map(promessa => (
              <li key={promessa.id} className="flex flex-wrap items-center gap-2 px-3 py-2">
                <span className="min-w-0 flex-1 basis-48">
                  {promessa.quantidade}× {rotulosDosMotivosDeFalta[promessa.motivo] ?? promessa.motivo},{' '}
                  {promessaVencida(promessa, dia) ? 'venceu em' : 'até'} {dataCurtaDaFalta(promessa.prazo, dia)}
                  {promessa.porNome && ` · ${promessa.porNome}`}
                </span>
                <Botao variante="escritorio" disabled={gravando} onClick={() => adiar(promessa)}>
                  Adiar
                </Botao>
                <Botao variante="escritorio" disabled={gravando} onClick={() => encerrar(promessa)}>
                  Encerrar
                </Botao>
              </li>
            ))}
          </ul>
        )}
        {adiada && (
          <NotaDoFormulario>O prazo novo toma o lugar do de {dataCurtaDaFalta(adiada.prazo, dia)}.</NotaDoFormulario>
        )}
        <CampoForm label="Motivo" hint={motivosDeFalta.find(({ id }) => id === form.motivo)?.explica}>
          <Selecao
            value={form.motivo}
            opcoes={motivosDeFalta}
            aoEscolher={motivo => mudar({ motivo, prazo: prazoDoMotivoDeFalta(motivo, agoraMs) })}
          />
        </CampoForm>
        <GradeDoFormulario minimo="10rem">
          <CampoForm label="Quantos" hint={`Faltam ${falta}.`}>
            <CampoQuantidade valor={form.quantidade} aoMudar={quantidade => mudar({ quantidade: quantidade ?? 0 })} />
          </CampoForm>
          <CampoForm label="Chega até" required error={erros.prazo}>
            <CampoData value={form.prazo} aoMudar={prazo => mudar({ prazo })} />
          </CampoForm>
        </GradeDoFormulario>
        <CampoForm label="Detalhe" required={form.motivo === 'outro'} error={erros.detalhe}>
          <CampoTexto value={form.detalhe} maxLength={200} aoMudar={detalhe => mudar({ detalhe })} />
        </CampoForm>
        {erro && (
          <p role="alert" className="text-sm text-red-700">
            {erro}
          </p>
        )}
      </div>
    </Janela>
  )
}
