/*
 * Lets the administrator turn on or off the approval of every publication. The current setting
 * comes from a live query, and the panel offers the gesture that reverses it. Confirmacao explains
 * the consequences, sends the change and closes on success. The panel does not update the setting
 * locally; the new text appears when the live query delivers it.
 */
import { idDoDocumento, onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { consultaDaPessoa } from '@/data/leituras/portao'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { useAuth } from '@/sessao/contexto'
import { useCentralDoAmbiente } from '../../ativar/centralDoAmbiente'
import { useListaAoVivo } from '../../convidar/useListaAoVivo'
import { Lendo } from '../../Girando'
import { AvisoDaCentral, BotaoDaCentral, useAcaoDaCentral } from '../../pecas/acoes'
import { CONFIG_DA_CENTRAL, CONFIG_GERAL, type ConfigDaCentral } from '../../tipos'
import { configurarCentral } from '../chamadas'

/**
 * Shared by both gestures so that they name the same exceptions, which wait for the administrator
 * even with the setting off.
 */
const TRES_ATOS = 'a linha de base, o desfazer e a mudança de regime'

/**
 * `hoje` describes the state before the gesture, so this object is the one on display while
 * approval is off. `duplaAprovacao` is the value to be sent, and `muda` and `feito` speak of the
 * result.
 */
const LIGAR = {
  verbo: 'Ligar',
  duplaAprovacao: true,
  hoje: `Desligada: o contador responsável publica sozinho. Só esperam por você ${TRES_ATOS}.`,
  muda: [
    'Nada do que o contador publicar vale antes de você aprovar.',
    'Enquanto você não decide, notas e folha saem com os valores de antes.',
  ],
  feito: 'Pronto: toda publicação do contador agora espera a sua aprovação.',
}
/**
 * Must keep the same fields as LIGAR, whose type the confirmation window and the panel's state use
 * for both gestures.
 */
const DESLIGAR = {
  verbo: 'Desligar',
  duplaAprovacao: false,
  hoje: 'Ligada: toda publicação do contador espera a sua aprovação.',
  muda: [
    'O que o contador responsável publicar passa a valer sem você.',
    `Continuam com você ${TRES_ATOS}, e o que já está esperando.`,
  ],
  feito: 'Pronto: o contador responsável volta a publicar sozinho (os três atos de sempre continuam com você).',
}

function useAprovacaoDupla() {
  const { ator } = useAuth()
  // A single document is read through a list query filtered by its id, so at most one entry comes
  // back and a document that does not exist yields an empty list.
  const { dados, ...leitura } = useListaAoVivo<ConfigDaCentral>(
    () => consultaDaPessoa(ator!, CONFIG_DA_CENTRAL, onde(idDoDocumento(), '==', CONFIG_GERAL)),
    'ler a configuração da Central',
  )
  // While `dados` is absent, `config` is falsy too, and the panel can tell "still reading" from
  // "off". Once the list arrives, a missing document or field counts as off because of the strict
  // comparison with true.
  const config = dados && {
    duplaAprovacao: dados[0]?.duplaAprovacao === true,
    mudadaEm: dados[0]?.duplaAprovacaoMudadaEm,
  }
  return { ...leitura, config }
}

function Confirmacao({ gesto, aoFechar }: { gesto: typeof LIGAR; aoFechar: () => void }) {
  const { orgId } = useCentralDoAmbiente()
  const notify = useToast()
  const { indo, erro, rodar } = useAcaoDaCentral()
  const { verbo, duplaAprovacao, muda, feito } = gesto
  // A falsy result from `rodar` keeps the window open with the error in view; the toast and the
  // closing happen only after the setting was accepted.
  async function confirmar() {
    // Wording for the error message, such as "ligar a sua aprovação".
    const oQueSeFazia = `${verbo.toLowerCase()} a sua aprovação`
    if (!(await rodar(verbo, () => configurarCentral({ orgId, duplaAprovacao }), oQueSeFazia))) return
    notify(feito)
    aoFechar()
  }
  return (
    <Janela
      open
      title={`${verbo} a sua aprovação em toda publicação?`}
      salvando={!!indo}
      aoFechar={aoFechar}
      footer={
        <>
          <BotaoCancelar disabled={!!indo} />
          <BotaoDaCentral variant={duplaAprovacao ? 'primary' : 'danger'} ocupado={!!indo} onClick={confirmar}>
            Sim, {verbo.toLowerCase()}
          </BotaoDaCentral>
        </>
      }
    >
      <div className="flex flex-col gap-3 text-sm text-slate-700">
        <ul className="list-disc pl-5">
          {muda.map(linha => (
            <li key={linha}>{linha}</li>
          ))}
        </ul>
        <p>
          A mudança fica no histórico da Central (Registro de acessos), com o seu nome e a hora. Ao publicar, o contador
          vê na tela que este cliente pede a sua aprovação.
        </p>
        <AvisoDaCentral tom="erro">{erro}</AvisoDaCentral>
      </div>
    </Janela>
  )
}

export function PainelDaAprovacaoDupla() {
  const { marca, podeAgir, motivoDeNaoAgir } = useCentralDoAmbiente()
  const { config, erro, tentarDeNovo } = useAprovacaoDupla()
  // Keeps the chosen gesture itself, not a mere open flag. The live setting can flip while the
  // window is still open, and the window must go on describing what was confirmed, not the
  // opposite.
  const [confirmando, setConfirmando] = useState<typeof LIGAR | null>(null)
  // This return has to stay below the hooks, which must run in the same order on each render.
  if (!marca.acesso) return null
  // Before the setting arrives this falls to LIGAR, but the gesture is only used once `config`
  // exists.
  const gesto = config?.duplaAprovacao ? DESLIGAR : LIGAR
  return (
    <Cartao>
      <CartaoTitulo>Aprovar TODA publicação do contador antes de valer</CartaoTitulo>
      {erro && <ErroComTentar mensagem={erro} aoTentar={tentarDeNovo} />}
      {!config && !erro && <Lendo texto="Lendo a configuração…" />}
      {config && (
        <div className="flex flex-col items-start gap-2 text-sm text-slate-600">
          <p role="status">{gesto.hoje}</p>
          {config.mudadaEm && (
            <p>Mudado pela última vez em {diaBr(config.mudadaEm)} (o histórico diz por quem — Registro de acessos).</p>
          )}
          {podeAgir ? (
            <Botao variante="secundario" onClick={() => setConfirmando(gesto)}>
              {gesto.verbo} a minha aprovação em toda publicação
            </Botao>
          ) : (
            motivoDeNaoAgir
          )}
        </div>
      )}
      {confirmando && <Confirmacao gesto={confirmando} aoFechar={() => setConfirmando(null)} />}
    </Cartao>
  )
}
