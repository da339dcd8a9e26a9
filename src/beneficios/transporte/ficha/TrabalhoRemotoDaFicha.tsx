/*
 * Shows the remote work arrangement stored in the person's record and edits it in a window that
 * saves by itself. The window works on a local copy; saving checks for errors, settles from which
 * date the change counts, and then writes the arrangement and that date together through
 * gravarAgora. Deleting takes the same path with null in place of the arrangement. The date is
 * asked of the user only when comparing the stored and edited versions does not already answer it.
 */
import { SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import { useState } from 'react'
import type { FichaAberta, PropsDaAba } from '@/cadastro/ficha/tipos'
import type { TrabalhoRemoto } from '@/cadastro/tipos'
import { ehDiaIso } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { DIAS_DA_SEMANA } from '@/data/calendario/textos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ListaDeDatas } from '@/data/ui/formulario/ListaDeDatas'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirDesdeQuando } from '@/data/ui/janelas/pedirDesdeQuando'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import {
  desdeDoRemoto,
  errosDoTrabalhoRemoto,
  normalizarTrabalhoRemoto,
  regimeDoTrabalhoRemoto,
  resumoDoTrabalhoRemoto,
} from './trabalhoRemoto'

/**
 * A function rather than a constant, so that the start date is the day on which the window opens
 * and the arrays are not shared between openings. The author and the time stay blank here because
 * salvar fills them in.
 */
const NOVO = (): TrabalhoRemoto => ({
  regime: 'hibrido',
  diasDaSemana: [],
  de: hoje(),
  ate: '',
  referencia: '',
  presencialEm: [],
  por: null,
  em: '',
})

interface PropsDaJanela {
  ficha: FichaAberta
  /**
   * Null when no arrangement is stored, in which case the window offers no delete button.
   */
  guardado: TrabalhoRemoto | null
  aoFechar: () => void
}

/** Grava na hora, sem esperar o botão da ficha. */
function JanelaDoRemoto({ ficha, guardado, aoFechar }: PropsDaJanela) {
  const { user } = useAuth()
  // React calls NOVO itself, once, when there is nothing stored. The window is mounted only while
  // open, so reopening it starts again from the stored version and drops abandoned edits.
  const [remoto, setRemoto] = useState(guardado ?? NOVO)
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoTrabalhoRemoto(remoto))
  const { gravar, gravando } = useGravacao({
    frase: falha => `Não consegui gravar o trabalho remoto: ${motivoDoErro(falha)}. Tente de novo.`,
  })
  // Merges into the latest state rather than the one of this render, so that two edits in quick
  // succession do not undo each other.
  const mudar = (parte: Partial<TrabalhoRemoto>) => setRemoto(atual => ({ ...atual, ...parte }))
  // Ticking 2 with [1, 3] marked gives [1, 2, 3], and unticking 3 then gives [1, 2]. The default
  // sort compares as text, which is enough for one-digit weekday indexes.
  const alternar = (dia: number, marcado: boolean) =>
    mudar({
      diasDaSemana: marcado ? [...remoto.diasDaSemana, dia].sort() : remoto.diasDaSemana.filter(d => d !== dia),
    })

  // Shared by saving and deleting: a null novo erases the arrangement, while anything else is
  // stamped with the current user and the time of saving, replacing the stamp it came with.
  async function salvar(novo: TrabalhoRemoto | null, valeDesde: ValeDesde) {
    const feito = await gravar(async () => {
      // Days at the post are tidied here and not during typing, so that blank rows can exist in
      // the window. A blank, '2026-06-15', '2026-06-08' and '2026-06-15' again become '2026-06-08'
      // and '2026-06-15'. Sorting as text is chronological because the filter leaves ISO days
      // alone.
      await ficha.gravarAgora(
        {
          trabalhoRemoto: novo && {
            ...novo,
            presencialEm: [...new Set(novo.presencialEm.filter(ehDiaIso))].sort(),
            por: user?.uid ?? null,
            em: agoraEmISO(),
          },
          valeDesde,
        },
        novo
          ? 'Trabalho remoto gravado na ficha — os dias remotos saem do VT a partir do próximo cálculo.'
          : 'Trabalho remoto apagado: todo dia de escala volta a dar VT.',
      )
      return ''
    })
    // Without a truthy result the window stays open, and what was typed is still there for another
    // try.
    if (feito) aoFechar()
  }
  async function mudarORemoto() {
    // Comes before any question about dates, so the user is not asked to date an arrangement that
    // cannot be saved.
    if (cobrarErros()) return
    const sabido = desdeDoRemoto(guardado, remoto)
    // When the two versions already settle the date, it is saved straight away and the dialog is
    // skipped.
    if (sabido) return salvar(remoto, sabido)
    const valeDesde = await pedirDesdeQuando({
      titulo: 'Os dias em casa mudaram?',
      mensagem: `Agora: ${regimeDoTrabalhoRemoto(remoto)}.`,
      confirmar: 'Gravar',
      valia: guardado ? regimeDoTrabalhoRemoto(guardado) : '',
    })
    // No answer means nothing is written. A chosen day also becomes the start of the arrangement:
    // with '2026-06-01' in the form and '2026-07-01' as the answer, both de and valeDesde are
    // saved as '2026-07-01'. With SEMPRE the start date typed in the form is kept.
    if (valeDesde) await salvar(valeDesde === SEMPRE ? remoto : { ...remoto, de: valeDesde }, valeDesde)
  }
  async function apagar() {
    // Deleting needs a date too, since an arrangement that ended on some day differs from one that
    // never existed. The wording of the two choices is changed to say exactly that.
    const valeDesde = await pedirDesdeQuando({
      titulo: 'Apagar o trabalho remoto?',
      tom: 'perigo',
      mensagem: 'Todo dia de escala volta a dar VT.',
      confirmar: 'Apagar',
      mudou: 'Deixou de haver a partir de',
      sempre: 'Nunca houve (foi um engano)',
      valia: resumoDoTrabalhoRemoto(guardado),
    })
    if (valeDesde) await salvar(null, valeDesde)
  }

  return (
    <Janela
      open
      aoFechar={aoFechar}
      title="Trabalho remoto"
      footer={
        guardado && (
          <Botao variante="fantasma" className="mr-auto" disabled={gravando} onClick={() => void apagar()}>
            Apagar
          </Botao>
        )
      }
      principal={{ rotulo: 'Gravar', fazendo: 'Gravando…', gravando, aoClicar: mudarORemoto }}
    >
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Regime" error={erros.regime}>
          <Selecao
            value={remoto.regime}
            aoEscolher={regime => mudar({ regime })}
            opcoes={{ hibrido: 'Híbrido', integral: 'Integral' }}
          />
        </CampoForm>
        <CampoForm label="Desde" error={erros.de}>
          <CampoData value={remoto.de} aoMudar={de => mudar({ de })} />
        </CampoForm>
        <CampoForm label="Até" hint="vazio, sem fim" error={erros.ate}>
          <CampoData value={remoto.ate} aoMudar={ate => mudar({ ate })} />
        </CampoForm>
        {remoto.regime === 'hibrido' && (
          <GrupoForm label="Dias em casa" className={CAMPO_INTEIRO} error={erros.diasDaSemana}>
            <div className="flex flex-wrap gap-x-5">
              {DIAS_DA_SEMANA.map((nome, dia) => (
                <LinhaDeMarcar
                  key={nome}
                  checked={remoto.diasDaSemana.includes(dia)}
                  aoMudar={marcado => alternar(dia, marcado)}
                >
                  {nome}
                </LinhaDeMarcar>
              ))}
            </div>
          </GrupoForm>
        )}
        <GrupoForm
          label="Dias em que veio ao posto"
          hint="Em dia de ficar em casa: estes dão vale-transporte."
          className={CAMPO_INTEIRO}
        >
          <ListaDeDatas
            datas={remoto.presencialEm}
            aoMudar={presencialEm => mudar({ presencialEm })}
            rotulo="Dia no posto"
            remover="Remover o dia no posto"
            adicionar="Dia no posto"
          />
        </GrupoForm>
        <CampoForm label="Referência" hint="O aditivo do contrato." className={CAMPO_INTEIRO}>
          <CampoTexto value={remoto.referencia} aoMudar={referencia => mudar({ referencia })} />
        </CampoForm>
      </GradeDoFormulario>
    </Janela>
  )
}

export function TrabalhoRemotoDaFicha({ ficha }: PropsDaAba) {
  const [aberta, setAberta] = useState(false)
  // Read from the stored record and not from the form, so the summary and the window start from
  // what has actually been saved.
  const guardado = normalizarTrabalhoRemoto(ficha.guardada?.trabalhoRemoto)
  // Without an id there is no record to write to at once, so the section is hidden. The return
  // sits after useState because hooks must run in the same order on every render.
  if (!ficha.id) return null
  return (
    <SecaoDaPagina>
      <CartaoTitulo
        acoes={
          ficha.pode.editar && (
            <Botao variante="escritorio" onClick={() => setAberta(true)}>
              {guardado ? 'Mudar' : 'Registrar'}
            </Botao>
          )
        }
      >
        Trabalho remoto
      </CartaoTitulo>
      <p className="text-sm text-slate-700">{resumoDoTrabalhoRemoto(guardado)}</p>
      {aberta && <JanelaDoRemoto ficha={ficha} guardado={guardado} aoFechar={() => setAberta(false)} />}
    </SecaoDaPagina>
  )
}
