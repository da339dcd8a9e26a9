/*
 * Shows the open alerts as cards, from which someone allowed to act can take one on or close it
 * with a written reason. The list calls the actions hook and the clock once and hands both to the
 * cards, so they share one busy state and one notion of now. A card keeps just its draft reason;
 * both actions go through agir under a key that joins the action and the alert id. Closing takes
 * two steps, since the first button merely opens the reason field.
 */
import { useState } from 'react'
import { useAgora } from '@/data/calendario/useAgora'
import { juntarClasses } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { quandoFoi } from '../../cliente/tempos'
import { acaoDeEscolta } from '../acaoDeEscolta'
import type { AlertaDeEscolta } from '../tipos'
import { ALERTAS, ALERTAS_CRITICOS, type TipoDeAlerta } from '../vocabulario'
import { type AcoesDaMissao, useAcoesDaMissao } from './useAcoesDaMissao'

/**
 * Counted after trimming, so three spaces do not pass as a reason.
 */
const MINIMO_DO_MOTIVO = 3

/**
 * A type outside the vocabulary is shown by its raw name instead of leaving the title blank.
 */
const rotuloDoAlerta = (tipo: string): string => ALERTAS[tipo as TipoDeAlerta] ?? tipo

/**
 * Minutes are rounded down: 119 s reads 'há 1 min' and 59 s 'agora'. An instant slightly ahead of
 * this clock gives a negative number and also reads 'agora'. There is no switch to hours, so 90
 * minutes stay 'há 90 min'.
 */
function haQuanto(instante: string, agora: number): string {
  const minutos = Math.floor((agora - Date.parse(instante)) / 60_000)
  return minutos < 1 ? 'agora' : `há ${minutos} min`
}

interface Props {
  alertas: readonly AlertaDeEscolta[]
  /** De que missão é cada um, quando a lista é de várias. */
  missaoDe?: (alerta: AlertaDeEscolta) => string
  podeAgir: boolean
}

export function AlertasAbertos({ alertas, missaoDe, podeAgir }: Props) {
  const acoes = useAcoesDaMissao()
  // The plus sign makes a number of it, which haQuanto needs for its subtraction.
  const agora = +useAgora()
  return (
    <ul className="flex flex-col gap-2" aria-label="Alertas abertos">
      {alertas.map(alerta => (
        <li key={alerta.id}>
          <CartaoDoAlerta alerta={alerta} missao={missaoDe?.(alerta)} agora={agora} podeAgir={podeAgir} {...acoes} />
        </li>
      ))}
    </ul>
  )
}

interface PropsDoCartao extends AcoesDaMissao {
  alerta: AlertaDeEscolta
  missao: string | undefined
  agora: number
  podeAgir: boolean
}

function CartaoDoAlerta({ alerta, missao, agora, podeAgir, agir, ocupado }: PropsDoCartao) {
  // Null means the reason field is closed and an empty string that it is open with nothing typed;
  // testing for falsiness would confuse the two.
  const [motivo, setMotivo] = useState<string | null>(null)
  const { id, tipo, texto, abertoEm, assumidoEm, assumidoPorNome, nivel } = alerta

  async function encerrar() {
    const pedido = { acao: 'encerrarAlerta', alertaId: id, motivo: motivo?.trim() ?? '' }
    const feito = await agir(
      `encerrar-${id}`,
      () => acaoDeEscolta<typeof import('../servidor/encerrarAlerta.acao')>(pedido),
      'Alerta encerrado.',
    )
    // The field closes only after success, so a failed attempt keeps the typed reason for another
    // try.
    if (feito) setMotivo(null)
  }

  return (
    <article
      className={juntarClasses(
        'flex flex-col gap-2 rounded-lg border px-4 py-3 text-sm',
        ALERTAS_CRITICOS.has(tipo)
          ? 'border-red-300 bg-red-50 text-red-950'
          : 'border-amber-300 bg-amber-50 text-amber-950',
      )}
    >
      <p>
        <b>{rotuloDoAlerta(tipo)}</b>
        {missao && ` · ${missao}`} · aberto às {quandoFoi(abertoEm)} ({haQuanto(abertoEm, agora)})
      </p>
      <p className="break-words">{texto}</p>
      {nivel === 2 && !assumidoEm && <p className="font-medium">Subiu para a gerência — ninguém assumiu a tempo.</p>}
      <p>
        {assumidoEm
          ? `Assumido por ${assumidoPorNome || 'alguém'}, às ${quandoFoi(assumidoEm)}`
          : 'Ninguém assumiu ainda.'}
      </p>
      {podeAgir && motivo === null && (
        <div className="flex gap-2">
          {!assumidoEm && (
            <Botao
              disabled={ocupado === `assumir-${id}`}
              onClick={() =>
                agir(
                  `assumir-${id}`,
                  () =>
                    acaoDeEscolta<typeof import('../servidor/assumirAlerta.acao')>({
                      acao: 'assumirAlerta',
                      alertaId: id,
                    }),
                  'Você assumiu o alerta.',
                )
              }
            >
              Assumi
            </Botao>
          )}
          <Botao variante="secundario" onClick={() => setMotivo('')}>
            Encerrar
          </Botao>
        </div>
      )}
      {motivo !== null && (
        <div className="flex flex-col gap-2" data-sem-aviso>
          <CampoForm label="O que foi feito / por que encerrar (obrigatório)">
            <CampoTexto maxLength={500} value={motivo} aoMudar={setMotivo} />
          </CampoForm>
          <div className="flex gap-2">
            <Botao
              disabled={motivo.trim().length < MINIMO_DO_MOTIVO || ocupado === `encerrar-${id}`}
              onClick={() => void encerrar()}
            >
              Encerrar o alerta
            </Botao>
            <Botao variante="secundario" onClick={() => setMotivo(null)}>
              Voltar
            </Botao>
          </div>
        </div>
      )}
    </article>
  )
}
