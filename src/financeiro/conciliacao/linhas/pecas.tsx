/*
 * Draws the small pieces used around a bank line: the situation badge, the reasons, the option
 * card with its buttons, the notice on closed months and the choice of a reason to ignore. None of
 * them keeps state; what is open, busy or typed comes from the caller, and clicks go back through
 * callbacks.
 */
import { LoaderCircle } from 'lucide-react'
import type { ReactNode } from 'react'
import { competenciaFechada, diaEmMesAberto } from '@/data/calendario/competenciaFechada'
import type { Dia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Razao, SituacaoNaTela } from './tipos'

/**
 * The Record demands an entry for each SituacaoNaTela, so a new situation does not compile until
 * it has a label and a tone here.
 */
export const SITUACOES_NA_TELA: Record<SituacaoNaTela, { rotulo: string; tom: Tom }> = {
  exata: { rotulo: 'Sugestão exata', tom: 'info' },
  sugestoes: { rotulo: 'Para escolher', tom: 'atencao' },
  sem: { rotulo: 'Sem correspondência', tom: 'grave' },
  conciliada: { rotulo: 'Conciliada', tom: 'ok' },
  ignorada: { rotulo: 'Ignorada', tom: 'neutro' },
}

export const SeloDaLinha = ({ situacao }: { situacao: SituacaoNaTela }) => (
  <Selo tom={SITUACOES_NA_TELA[situacao].tom}>{SITUACOES_NA_TELA[situacao].rotulo}</Selo>
)

export const girando = <LoaderCircle aria-hidden size={14} className="animate-spin" />

/**
 * The text is the key, so a list must not repeat one. With no reasons the box is hidden and leaves
 * no gap in the card around it.
 */
export const Razoes = ({ razoes }: { razoes: readonly Razao[] }) => (
  <div className="flex flex-wrap gap-1 empty:hidden">
    {razoes.map(({ texto, forte }) => (
      <Selo key={texto} tom={forte ? 'ok' : 'neutro'} semPonto={!forte} quebra>
        {texto}
      </Selo>
    ))}
  </div>
)

interface PropsDaOpcao {
  titulo: string
  explicacao: ReactNode
  /** Por que não serve para esta linha. */
  impedimento?: string | false | null
  /**
   * The caller decides this: a closed card shows the "Escolher" button, an open one shows its
   * children instead.
   */
  aberta: boolean
  aoEscolher: () => void
  children: ReactNode
}

/**
 * An impedimento shows its warning and disables the button, but it does not close a card that is
 * already open; the caller has to do that.
 */
export const CartaoDeOpcao = ({ titulo, explicacao, impedimento, aberta, aoEscolher, children }: PropsDaOpcao) => (
  <section
    aria-label={titulo}
    className={juntarClasses(
      'rounded-lg border p-3',
      aberta ? 'border-marca-500 ring-1 ring-marca-500' : 'border-slate-200',
    )}
  >
    <div className="flex items-start gap-3">
      <div className="min-w-0 flex-1">
        <h4 className="text-sm font-semibold text-slate-900">{titulo}</h4>
        <p className="text-sm text-slate-600">{explicacao}</p>
        {impedimento && <AvisoEmLinha>{impedimento}</AvisoEmLinha>}
      </div>
      {!aberta && (
        <Botao variante="escritorio" disabled={!!impedimento} onClick={aoEscolher}>
          Escolher
        </Botao>
      )}
    </div>
    {aberta && <div className="mt-3 flex flex-col gap-3">{children}</div>}
  </section>
)

interface PropsDosBotoes {
  rotulo: string
  ocupado: boolean
  desabilitado?: boolean
  aoConfirmar: () => void
  aoCancelar: () => void
}

/**
 * Cancelling stays possible while the action runs; only confirming is blocked, which prevents a
 * second click from repeating it.
 */
export const BotoesDaOpcao = ({ rotulo, ocupado, desabilitado, aoConfirmar, aoCancelar }: PropsDosBotoes) => (
  <div className="flex flex-wrap gap-2">
    <Botao icone={ocupado && girando} disabled={ocupado || desabilitado} onClick={aoConfirmar}>
      {rotulo}
    </Botao>
    <Botao variante="fantasma" onClick={aoCancelar}>
      Cancelar
    </Botao>
  </div>
)

interface PropsDoMesFechado {
  dias: readonly Dia[]
  fechadoAte: string | null | undefined
}

/** Em que mês conta o que se cria por linhas de meses já fechados. */
export function AvisoDoMesFechado({ dias, fechadoAte }: PropsDoMesFechado) {
  // Days are reduced to year and month before naming, and the Set keeps one name per month: three
  // lines from the same closed month are mentioned once.
  const fechados = new Set(dias.filter(dia => competenciaFechada(dia, fechadoAte)).map(dia => mesBr(dia.slice(0, 7))))
  // The non-null fechadoAte used further down relies on this exit, and so on competenciaFechada
  // finding no closed day when there is no closing date.
  if (!fechados.size) return null
  return (
    <NotaDoFormulario tom="atencao">
      {[...fechados].join(', ')} já fechou: conta em {mesBr(diaEmMesAberto(fechadoAte!, fechadoAte).slice(0, 7))}, com o
      pagamento no dia do banco.
    </NotaDoFormulario>
  )
}

/**
 * Each text is both the label and the value passed to aoMudar. Rewording one means a motivo kept
 * with the old words no longer lights up its button.
 */
const MOTIVOS_PRONTOS = [
  'Aplicação ou resgate automático',
  'Estornado pelo próprio banco',
  'O dinheiro voltou',
  'Linha repetida pelo banco',
  'Anterior ao uso do sistema',
]

interface PropsDoMotivo {
  pergunta: string
  motivo: string
  erro?: string | false | null
  aoMudar: (motivo: string) => void
}

/**
 * Buttons and field share the same motivo. Choosing a ready one also fills the field, and changing
 * a single letter there releases the button, because the comparison is on the exact text.
 */
export const MotivoDeIgnorar = ({ pergunta, motivo, erro, aoMudar }: PropsDoMotivo) => (
  <GrupoForm label={pergunta} error={erro}>
    <div className="mb-2 flex flex-wrap gap-1.5">
      {MOTIVOS_PRONTOS.map(pronto => (
        <Botao
          key={pronto}
          variante="escritorio"
          aria-pressed={pronto === motivo}
          className="aria-pressed:border-marca-500 aria-pressed:bg-marca-50"
          onClick={() => aoMudar(pronto)}
        >
          {pronto}
        </Botao>
      ))}
    </div>
    <CampoTexto
      aria-label={pergunta}
      placeholder="Ou escreva o motivo…"
      maxLength={200}
      value={motivo}
      aoMudar={aoMudar}
    />
  </GrupoForm>
)
