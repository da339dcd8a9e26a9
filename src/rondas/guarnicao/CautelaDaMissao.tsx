/*
 * Shows the form with which one crew member takes out or gives back the weapon and vest, and sends
 * it to the server. The momento picks the texts, the saved record to start from, and whether the
 * questions about damage appear. A photo is handled by useFotosDaEscolta, and only its path enters
 * the draft. Confirming checks the form, queues the photos, tries to upload them and then sends
 * the record with their paths; the drawer closes once that has worked.
 */
import { Minus, Plus } from 'lucide-react'
import { enviarFotosPendentes, guardarFotosNaFila } from '@/data/fotos/filaDeFotos'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { acaoDeEscolta } from '../escolta/acaoDeEscolta'
import { errosDaCautela } from '../escolta/partidaEVolta'
import type { CautelaDaEscolta, Escolta } from '../escolta/tipos'
import { CARGAS_MINIMAS, FOTOS_DA_CAUTELA, type FotoDaCautela } from '../escolta/vocabulario'
import { falar } from '../fazer/voz'
import { CampoDeFoto } from './CampoDeFoto'
import { exigirSinal, mensagemDoCampo } from './mensagemDoCampo'
import { tripulanteDe } from './passosDaMissao'
import { useFotosDaEscolta } from './useFotosDaEscolta'

const MAXIMO_DE_CARGAS = 99
const BOTAO_DAS_CARGAS = 'size-12 border border-slate-300'
/**
 * Object.keys is typed as plain strings, hence the cast. The key order of FOTOS_DA_CAUTELA is also
 * the order of the photo fields on screen.
 */
const QUAIS = Object.keys(FOTOS_DA_CAUTELA) as FotoDaCautela[]

type Momento = 'saida' | 'volta'
/**
 * The part of the record that the person fills in. integra is null until the question is answered,
 * so no answer is not mistaken for damage.
 */
type Rascunho = Pick<CautelaDaEscolta, 'cargas' | 'fotos' | 'pessoa' | 'integra' | 'avaria'>

/**
 * certo is spoken aloud, while fim is the text handed back to gravar after a successful save.
 */
const TEXTOS = {
  saida: {
    titulo: 'Retirar a arma e o colete',
    pessoa: 'Quem entregou o material a você',
    botao: 'Confirmar a arma e o colete',
    certo: 'Arma e colete confirmados.',
    fim: 'Arma e colete confirmados.',
  },
  volta: {
    titulo: 'Devolver a arma e o colete',
    pessoa: 'Quem está recebendo o material de volta',
    botao: 'Confirmar a devolução',
    certo: 'Devolução confirmada.',
    fim: 'Arma e colete devolvidos.',
  },
} as const

interface Props {
  missao: Escolta
  uid: string
  momento: Momento
  aoFechar: () => void
}

/** O que se leva, ou se devolve, com as fotos que o provam. */
export function CautelaDaMissao({ missao, uid, momento, aoFechar }: Props) {
  const notify = useToast()
  const textos = TEXTOS[momento]
  // May be missing when uid is not in the crew; the screen then falls back to the generic words
  // for weapon and vest.
  const eu = tripulanteDe(missao, uid)
  // What this person already saved for this same momento, if anything; opening the form again
  // starts from it.
  const guardada = (momento === 'saida' ? missao.cautelaSaida : missao.cautelaVolta)[uid]
  // The load count comes from the saved record, then from what was taken out, then from
  // CARGAS_MINIMAS. If 3 were taken out and no return is saved, the return opens at 3. Since ??
  // skips only null and undefined, a saved 0 is kept.
  const { form, mudar, alterado } = useRascunho(
    (): Rascunho => ({
      cargas: guardada?.cargas ?? missao.cautelaSaida[uid]?.cargas ?? CARGAS_MINIMAS,
      fotos: guardada?.fotos ?? { arma: '', colete: '', municao: '' },
      pessoa: guardada?.pessoa ?? '',
      integra: guardada?.integra ?? null,
      avaria: guardada?.avaria ?? '',
    }),
  )
  const trocar = (mudanca: Partial<Rascunho>) => mudar(atual => ({ ...atual, ...mudanca }))
  const { imagem, tirar, paraAFila } = useFotosDaEscolta(missao.id)
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaCautela({ momento, ...form }))
  const { gravar, gravando } = useGravacao({ frase: erro => mensagemDoCampo(erro) })

  async function fotografar(qual: FotoDaCautela, arquivo: File) {
    const caminho = await tirar(qual, arquivo)
    // Applied to the draft as it is after the wait, changing one key of fotos. Text typed
    // meanwhile, or another photo that finished first, is therefore not overwritten.
    mudar(atual => ({ ...atual, fotos: { ...atual.fotos, [qual]: caminho } }))
  }

  async function confirmar() {
    if (cobrarErros()) return
    const confirmou = await gravar(async () => {
      // Runs before anything is queued: if it throws, no photo enters the queue and no record is
      // sent.
      exigirSinal()
      // Awaited before the record goes out, because the record names these paths and the pictures
      // should already be in the queue by then.
      await guardarFotosNaFila(paraAFila(Object.values(form.fotos)))
      // A photo that fails to upload does not hold back the confirmation: it is logged and the
      // record is still sent.
      const { erros: queFicaram } = await enviarFotosPendentes()
      if (queFicaram.length) console.warn('[escolta] fotos da cautela ficaram na fila:', queFicaram)
      // When taking out, this is false, and spreading false adds nothing, so the request has
      // neither field. On return, the comparison with true sends a plain boolean even though the
      // draft allows null.
      const naVolta = momento === 'volta' && { integra: form.integra === true, avaria: form.avaria.trim() }
      await acaoDeEscolta<typeof import('./servidor/cautela.acao')>({
        acao: 'cautela',
        escoltaId: missao.id,
        momento,
        cargas: form.cargas,
        fotos: form.fotos,
        pessoa: form.pessoa.trim(),
        ...naVolta,
      })
      // Spoken only after the server action has finished. falar returns false when speech fails
      // instead of throwing, so a silent phone does not turn a finished save into an error.
      falar(textos.certo)
      return textos.fim
    })
    // After a failed save the drawer stays open with the draft, so the person can try again
    // without filling it in anew.
    if (confirmou) aoFechar()
  }

  // Keeps the count between 0 and 99: at 99, a step of +1 gives min(99, 100) = 99, and at 0, a
  // step of -1 gives 0. CARGAS_MINIMAS is not the floor here, so a lower count can be entered.
  const mudarCargas = (passo: number) =>
    trocar({ cargas: Math.min(MAXIMO_DE_CARGAS, Math.max(0, form.cargas + passo)) })

  return (
    <Gaveta
      aberto
      comVoltar
      titulo={textos.titulo}
      alterada={alterado}
      salvando={gravando}
      aoFechar={aoFechar}
      rodape={
        <Botao className="min-h-12 w-full" disabled={gravando} onClick={confirmar}>
          {gravando ? 'Enviando…' : textos.botao}
        </Botao>
      }
    >
      <div className="flex flex-col gap-5">
        <p className="text-slate-800">
          <b>{eu?.armaDesc || 'arma'}</b>
          <br />
          <b>{eu?.coleteDesc || 'colete'}</b>
        </p>
        <GrupoForm label="Cargas de munição" hint={momento === 'saida' && `O mínimo é ${CARGAS_MINIMAS} por arma.`}>
          <div className="flex items-center gap-3">
            <BotaoIcone
              title="Menos uma carga"
              className={BOTAO_DAS_CARGAS}
              disabled={!form.cargas}
              onClick={() => mudarCargas(-1)}
            >
              <Minus aria-hidden size={20} />
            </BotaoIcone>
            <output className="w-10 text-center text-2xl font-semibold tabular-nums">{form.cargas}</output>
            <BotaoIcone
              title="Mais uma carga"
              className={BOTAO_DAS_CARGAS}
              disabled={form.cargas === MAXIMO_DE_CARGAS}
              onClick={() => mudarCargas(1)}
            >
              <Plus aria-hidden size={20} />
            </BotaoIcone>
          </div>
        </GrupoForm>
        {QUAIS.map(qual => (
          <CampoDeFoto
            key={qual}
            nome={FOTOS_DA_CAUTELA[qual]}
            erro={erros[qual]}
            caminho={form.fotos[qual]}
            imagem={imagem(form.fotos[qual])}
            aoTirar={arquivo =>
              void fotografar(qual, arquivo).catch((erro: Error) =>
                notify(`Não consegui usar a foto: ${erro.message}.`, 'error'),
              )
            }
          />
        ))}
        <CampoForm label={textos.pessoa} required error={erros.pessoa}>
          <CampoTexto maxLength={200} autoComplete="off" value={form.pessoa} aoMudar={pessoa => trocar({ pessoa })} />
        </CampoForm>
        {momento === 'volta' && (
          <GrupoForm label="O material voltou íntegro?" required error={erros.integra}>
            <Segmentos
              rotulo="O material voltou íntegro?"
              valor={form.integra === null ? '' : form.integra ? 'sim' : 'nao'}
              opcoes={{ sim: 'Sim, íntegro', nao: 'Não, com avaria' }}
              aoMudar={valor => trocar({ integra: valor === 'sim' })}
            />
          </GrupoForm>
        )}
        {momento === 'volta' && form.integra === false && (
          <CampoForm label="O que o material tem" required error={erros.avaria}>
            <CaixaDeTexto rows={3} maxLength={500} value={form.avaria} aoMudar={avaria => trocar({ avaria })} />
          </CampoForm>
        )}
      </div>
    </Gaveta>
  )
}
