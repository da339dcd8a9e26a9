/*
 * Asks for the reason to include people in an event out of hours, after the server has answered a
 * save with that question. Depending on the impediment in the request, it either shows why
 * inclusion is refused, with nothing but a way out, or lists who would enter and collects a
 * reason. It saves nothing itself: the reason goes to the caller, which sends the event again.
 */
import { useState } from 'react'
import { justificativaValida } from '@/data/texto/justificativa'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { CampoDoMotivo, FaixaDaNoite } from '../lancar/CampoDoMotivo'
import type { RespostaDoEvento } from './servidor/gravarNoites'

interface Props {
  /**
   * The reply's field may be empty, so the caller mounts this window only once there is a question
   * to show.
   */
  pedido: NonNullable<RespostaDoEvento['foraDaHora']>
  evento: string
  gravando: boolean
  aoIncluir: (motivo: string) => void
  aoFechar: () => void
}

export function JanelaForaDaHora({ pedido, evento, gravando, aoIncluir, aoFechar }: Props) {
  const [motivo, setMotivo] = useState('')
  const { impedimento, quemEntra, frase, momento } = pedido
  // These two impediments can't be solved by a reason, so the main button and the reason field are
  // not offered. Any other value leads to the form.
  const fechada = impedimento === 'sem-permissao' || impedimento === 'evento-cancelado'
  const quantas = quemEntra.length
  return (
    <Janela
      open
      title={quantas === 1 ? 'Incluir 1 pessoa fora da hora' : `Incluir ${quantas} pessoas fora da hora`}
      aoFechar={aoFechar}
      footer={fechada && <BotaoCancelar />}
      principal={
        !fechada && {
          rotulo: 'Incluir e salvar',
          fazendo: 'Gravando…',
          gravando,
          disabled: !justificativaValida(motivo),
          // Reached only when justificativaValida accepts the text, as the button is disabled
          // until then. Spaces at the ends are cut before the reason leaves the window.
          aoClicar: () => aoIncluir(motivo.trim()),
        }
      }
    >
      {fechada ? (
        <Aviso gravidade="impede">
          <p className="font-medium">Não dá para incluir</p>
          <p>{frase}</p>
        </Aviso>
      ) : (
        <div className="flex flex-col gap-4">
          <FaixaDaNoite momento={momento}>
            {`Incluir alguém agora cria uma diária a pagar e um valor a cobrar em ${evento}, sem que a pessoa tenha mostrado o rosto na porta. O motivo é obrigatório: é ele que explica, depois, por que ela está na conta da casa.`}
          </FaixaDaNoite>
          <div className="text-sm">
            <p className="font-medium text-slate-900">Quem entra</p>
            <ul className="list-disc pl-5 text-slate-700">
              {quemEntra.map(({ nome, funcao }) => (
                <li key={`${nome} ${funcao}`}>
                  {nome} — {funcao}
                </li>
              ))}
            </ul>
          </div>
          <CampoDoMotivo
            rotulo="Por que está incluindo?"
            exemplo="Ex.: Casa pediu mais 2 vigilantes às 3h porque a festa esticou"
            valor={motivo}
            aoMudar={setMotivo}
          />
        </div>
      )}
    </Janela>
  )
}
