/*
 * Asks why a support person is entering a client's environment, then makes the entry and opens the
 * app there. The caller controls the window through alvo: a value opens it, null removes it. The
 * reason and its detail live in the inner component, are checked on each render, and go to
 * entrarComoSuporte together with the client id.
 */
import { useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Janela } from '@/data/ui/janelas/Janela'
import { useAuth } from '@/sessao/contexto'
import { useNavegar } from '@/shell/inicio/navegar'
import { entrarComoSuporte } from './entrarComoSuporte'
import { conferirEntrada, type MotivoDado, motivosDoAcesso } from './textos'

/**
 * The reason and detail are optional here and serve as starting values that the person can still
 * change.
 */
export interface AmbienteAlvo extends Partial<MotivoDado> {
  orgId: string
  nome: string
}

interface PropsDaEntrada {
  alvo: AmbienteAlvo | null
  aoFechar: () => void
}

/**
 * The key remounts the form when the client changes; without it, the reason typed for one client
 * would carry over to the next.
 */
export const EntrarNoAmbiente = ({ alvo, aoFechar }: PropsDaEntrada) =>
  alvo && <Entrada key={alvo.orgId} alvo={alvo} aoFechar={aoFechar} />

function Entrada({ alvo, aoFechar }: { alvo: AmbienteAlvo; aoFechar: () => void }) {
  const { trocarAmbiente } = useAuth()
  const [motivo, setMotivo] = useState(alvo.motivo ?? '')
  const [detalhe, setDetalhe] = useState(alvo.detalhe ?? '')
  // Null means the entry may go ahead; otherwise it holds what is missing. The button stays
  // disabled from the start, but the text waits until a reason is chosen, so a fresh form doesn't
  // open with a complaint.
  const falta = conferirEntrada(motivo, detalhe)
  const navegar = useNavegar()
  const { gravar, gravando } = useGravacao()
  const entrar = () =>
    gravar(async () => {
      // Must finish before navigating: if it fails, the navigation doesn't run and the person
      // stays in the window.
      await entrarComoSuporte(trocarAmbiente, { orgId: alvo.orgId, motivo, detalhe })
      await navegar('/app')
      return ''
    }, 'entrar no ambiente')
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title={`Entrar no ambiente de ${alvo.nome}`}
      subtitulo="Acesso da equipe da Tarvo"
      principal={{ rotulo: 'Entrar', fazendo: 'Entrando…', gravando, disabled: falta !== null, aoClicar: entrar }}
    >
      <div className="flex flex-col gap-4">
        <p className="text-sm text-slate-700">
          A entrada e a saída ficam registradas no histórico deste cliente, com o seu nome e o motivo.
        </p>
        <CampoForm label="Motivo" required>
          <Selecao
            value={motivo}
            aoEscolher={setMotivo}
            buscar={false}
            vazio="Escolha o motivo…"
            opcoes={motivosDoAcesso}
          />
        </CampoForm>
        <CampoForm
          label="O que vai fazer"
          hint="Uma frase curta. Obrigatório para suporte, investigação e outro motivo."
        >
          <CampoTexto
            value={detalhe}
            maxLength={300}
            placeholder="Ex.: conferir a escala de dezembro a pedido do RH"
            aoMudar={setDetalhe}
          />
        </CampoForm>
        {motivo && falta && (
          <p role="status" className="text-sm text-amber-800">
            {falta}
          </p>
        )}
      </div>
    </Janela>
  )
}
