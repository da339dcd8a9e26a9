/*
 * Asks for a reason and undoes one launch. Opened with encerrarEm, it offers to end the launch
 * from a month onwards and leaves earlier months alone; opened without it, it cancels the launch.
 * Both ways hand lancar the server call and the success sentence, and the window closes once that
 * succeeds.
 */
import { useState } from 'react'
import { mesAnterior, proximaCompetencia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Janela } from '@/data/ui/janelas/Janela'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { gravarCancelamento, gravarEncerramento } from '../gravarLancamentos'
import { resumoDoLancamento, textoDaRepeticao } from '../textos'
import type { LancamentoDaPrevia } from '../tipos'
import { useGravacaoDoLancamento } from '../useGravacaoDoLancamento'

export interface Desfazer {
  /**
   * Supplies the id to send and the limits of the month field: ending can start no earlier than
   * the month after competencia.
   */
  lancamento: LancamentoDaPrevia
  /** O mês proposto para encerrar; sem ele, o lançamento é cancelado. */
  encerrarEm?: string
}

export function JanelaDeDesfazer({ lancamento, encerrarEm, aoFechar }: Desfazer & { aoFechar: () => void }) {
  const { gravando, lancar } = useGravacaoDoLancamento()
  // encerrarEm is only the initial value, read on mount. The field edits this state, so the month
  // sent and quoted in the message is the chosen one, not the proposed one.
  const [aPartirDe, setAPartirDe] = useState(encerrarEm)
  const [motivo, setMotivo] = useState('')
  const { id, competencia, funcionarioNome } = lancamento
  // Serves as both the title and the main button's label, so the two agree.
  const acao = encerrarEm ? 'Encerrar o lançamento' : 'Cancelar o lançamento'

  async function confirmar() {
    const gravou = aPartirDe
      ? lancar(
          () => gravarEncerramento(id, aPartirDe, motivo),
          `Encerrado: a partir de ${mesBr(aPartirDe)} ele não entra mais. O que já foi pago fica.`,
        )
      : lancar(() => gravarCancelamento(id, motivo), 'Lançamento cancelado. A Prévia já recalculou.')
    // gravou is still a promise here. A falsy result leaves the window open with the reason typed,
    // ready for another try.
    if (await gravou) aoFechar()
  }

  return (
    <Janela
      open
      title={acao}
      subtitulo={funcionarioNome}
      aoFechar={aoFechar}
      sair="Voltar"
      principal={{ rotulo: acao, fazendo: 'Gravando…', gravando, variante: 'perigo', aoClicar: confirmar }}
    >
      <div className="flex flex-col gap-4">
        <p className="text-sm text-slate-700">
          <b>{resumoDoLancamento(lancamento)}</b>, {textoDaRepeticao(lancamento)}.{' '}
          {encerrarEm
            ? 'Os meses anteriores ficam como estão.'
            : 'Ele sai da conta e continua na lista, como cancelado.'}
        </p>
        {encerrarEm && (
          <CampoForm label="Não entra mais a partir de">
            <CampoMes
              de={proximaCompetencia(competencia)}
              ate={mesAnterior(competencia, -240)}
              valor={aPartirDe}
              aoMudar={setAPartirDe}
            />
          </CampoForm>
        )}
        <CampoForm label="Motivo" hint="Fica na trilha do lançamento, com o seu nome e a hora.">
          <CaixaDeTexto value={motivo} maxLength={500} aoMudar={setMotivo} />
        </CampoForm>
      </div>
    </Janela>
  )
}
