/*
 * Shows the outcome of checking an assignment being edited: the start date field, closed-month and
 * past-day notices, the verdict and the rest warning. It decides nothing about the rules, since
 * the values and the setters come in one conferencia object from the caller.
 */
import { Aviso } from '@/data/ui/avisos/Aviso'
import { AvisoDescansoDaLotacao } from '../conferir/AvisoDescansoDaLotacao'
import { CaixaDoVeredicto } from '../conferir/CaixaDoVeredicto'
import { CampoValeAPartirDe, ConfirmacaoDosDiasPassados } from '../jornada/CampoValeAPartirDe'
import { avisoDoMesFechado } from '../jornada/trocaDeEscala'
import type { Conferencia } from './useConferenciaDaLotacao'

export const AvisoDoMesFechado = ({ dia }: { dia: string | null }) =>
  dia && (
    <Aviso gravidade="impede" papel="alert">
      {avisoDoMesFechado(dia, true)}
    </Aviso>
  )

export function ConferenciaDaLotacao({ conferencia }: { conferencia: Conferencia }) {
  const { funcionarioId, depois, troca, passado, hoje, diaFechado } = conferencia
  // Without a resulting assignment there is nothing to judge, so the block disappears.
  if (!depois) return null
  // When the closed day is the chosen start date, the date field carries the notice and the
  // separate one is skipped. With no troca, a null diaFechado is not equal to undefined, so the
  // separate notice is reached and renders nothing.
  const noMesEscolhido = diaFechado === troca?.aPartirDe
  return (
    <div className="flex min-w-0 flex-col gap-3">
      {troca && (
        <CampoValeAPartirDe
          valor={troca.aPartirDe}
          aoMudar={conferencia.setAPartirDe}
          hoje={hoje}
          {...(conferencia.mudaAJornada && { antes: troca.atual, depois })}
          mudaDePosto={conferencia.mudaDePosto}
          mesFechado={noMesEscolhido}
        />
      )}
      {!noMesEscolhido && <AvisoDoMesFechado dia={diaFechado} />}
      {passado && !diaFechado && (
        <ConfirmacaoDosDiasPassados
          resumo={passado}
          confirmadoChave={conferencia.confirmado}
          aoConfirmar={conferencia.confirmar}
          motivoDaDuvida={passado.janela.de < `${hoje.slice(0, 7)}-01` ? conferencia.motivoDaDuvida : null}
        />
      )}
      <CaixaDoVeredicto veredicto={conferencia.veredicto} contexto={conferencia.contexto} />
      <AvisoDescansoDaLotacao
        funcionarioId={funcionarioId}
        lotacao={depois}
        outrasLotacoes={conferencia.outras}
        nomeDoPosto={conferencia.nomeDoPosto}
        deISO={hoje}
      />
    </div>
  )
}
