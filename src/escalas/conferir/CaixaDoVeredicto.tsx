/*
 * Shows the result of checking a schedule change and, next to it, the emergency releases that
 * loosen its locks. The verdict arrives already calculated, with releases applied; its blocking
 * ids flow to EscalarPorEmergencia, which keeps those that can be released and offers them in the
 * window. Releases in force for the same context are read separately, so they stay visible even
 * when the block they lifted is gone from the verdict. One permission governs both turning a
 * release on and turning it off.
 */
import { LockOpen } from 'lucide-react'
import { useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { updateItem } from '@/data/gravacao/itens'
import { Aviso, ListaDeAvisos } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import type { LiberacaoDeEmergencia } from '../tipos'
import { JanelaDaLiberacao } from './JanelaDaLiberacao'
import { type ContextoDaMudanca, liberacoesDoContexto, textoDaValidade } from './liberacoes'
import { podeLiberar, regraDaTrava } from './travas'
import { LIBERACOES, useLiberacoesValendo } from './useLiberacoesValendo'
import type { VeredictoDaLei } from './veredicto'

/**
 * Blocks come first, then warnings, then information. The visible limit equals the total, so the
 * list has nothing to fold away. The text serves as the key, so it must not repeat within a group.
 */
export const ListaDoVeredicto = ({ veredicto: { bloqueios, avisos, infos } }: { veredicto: VeredictoDaLei }) => (
  <ListaDeAvisos aVista={bloqueios.length + avisos.length + infos.length}>
    {bloqueios.map(texto => (
      <Aviso key={texto} gravidade="impede" papel="status">
        <strong>Não dá para salvar assim:</strong> {texto}
      </Aviso>
    ))}
    {avisos.map(texto => (
      <Aviso key={texto}>{texto}</Aviso>
    ))}
    {infos.map(texto => (
      <Aviso key={texto} gravidade="info">
        {texto}
      </Aviso>
    ))}
  </ListaDeAvisos>
)

/**
 * One release in force. A rule id with no known lock is shown as it is, instead of breaking the
 * sentence.
 */
function LiberacaoLigada({ liberacao, podeDesligar }: { liberacao: LiberacaoDeEmergencia; podeDesligar: boolean }) {
  const notificar = useToast()
  const { id, regras, alvoNome, valeAte } = liberacao
  // Turning off marks the record as cancelled instead of deleting it, so who released what stays
  // on file.
  const desligar = () =>
    updateItem(LIBERACOES, id, { cancelada: true }).then(
      () => notificar('Liberação desligada: a trava voltou a valer.'),
      erro => notificar(mensagemDeErro(erro, 'desligar a liberação'), 'error'),
    )
  const botao = (
    <Botao variante="escritorio" onClick={desligar}>
      Desligar a liberação
    </Botao>
  )
  return (
    <Aviso gravidade="info" acoes={podeDesligar && botao}>
      Liberação ligada {alvoNome ? `em ${alvoNome}` : 'na empresa toda'}:{' '}
      {regras.map(regra => regraDaTrava(regra)?.rotulo.toLowerCase() ?? regra).join(', ')} —{' '}
      {textoDaValidade(valeAte, agoraEmISO())}.
    </Aviso>
  )
}

interface PropsDaEmergencia {
  /** Os ids das que estão barrando. */
  travas: readonly string[]
  contexto: ContextoDaMudanca
}

/** As liberações ligadas neste lugar e, para quem pode, o botão que liga outra. */
export function EscalarPorEmergencia({ travas: barrando, contexto }: PropsDaEmergencia) {
  const { ator } = useAuth()
  const [aberta, setAberta] = useState(false)
  // The hook runs on every render, outside any condition; the result is then narrowed to this
  // moment and this context.
  const ligadas = liberacoesDoContexto(useLiberacoesValendo(), agoraEmISO(), contexto)
  // With no signed-in actor the answer is false, which hides both buttons.
  const libera = !!ator && atorPode(ator, 'escalaLiberarTrava')
  // The same lock may bar for several reasons, so ids are made unique before the filter. If none
  // can be released the list is empty and the button does not appear.
  const travas = [...new Set(barrando)].filter(podeLiberar)
  return (
    <>
      {ligadas.map(liberacao => (
        <LiberacaoLigada key={liberacao.id} liberacao={liberacao} podeDesligar={libera} />
      ))}
      {libera && travas.length > 0 && (
        <Botao
          variante="secundario"
          className="self-start"
          icone={<LockOpen aria-hidden size={16} />}
          onClick={() => setAberta(true)}
        >
          Escalar por emergência
        </Botao>
      )}
      {aberta && <JanelaDaLiberacao travas={travas} contexto={contexto} aoFechar={() => setAberta(false)} />}
    </>
  )
}

interface Props {
  /** Já com as liberações aplicadas. */
  veredicto: VeredictoDaLei
  contexto: ContextoDaMudanca
}

/**
 * The box hides itself when its children put nothing in the page, so it leaves no stray gap in the
 * parent's layout.
 */
export const CaixaDoVeredicto = ({ veredicto, contexto }: Props) => (
  <div className="flex min-w-0 flex-col gap-2 empty:hidden">
    <ListaDoVeredicto veredicto={veredicto} />
    <EscalarPorEmergencia travas={veredicto.bloqueiosDetalhados.map(({ id }) => id)} contexto={contexto} />
  </div>
)
