/*
 * Shows the card of a good that was just read, with its place, its state and the actions open to
 * it. The good passed in is first brought up to date with its own events, and everything below
 * works from that result. A check is recorded straight from the card, while the other actions go
 * through FormularioDaAcao. Both ways end in the same state, which swaps the buttons for the
 * outcome message.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { semPermissaoDeEstoque } from '@/sessao/permissoes/decidir'
import { type AcaoDoBem, acoesPermitidas, rotulosDasAcoesDoBem } from '../../bens/acoes'
import { comOQueFaltaContar } from '../../bens/fichaDerivada'
import type { TermoDoLote } from '../../bens/moverEmLote'
import { chaveDoEstadoDoBem, ondeEstaOBem } from '../../bens/ondeEstaOBem'
import { rotulosDosEstadosDoAtivo } from '../../bens/vocabulario'
import type { ResultadoDoPasso } from '../../comprovar/decisaoDoRosto'
import type { DestinosDoAlmoxarifado } from '../../movimentar/useDestinosDoAlmoxarifado'
import type { RegrasDoPatrimonio } from '../../patrimonio/regrasDoPatrimonio'
import type { Ativo } from '../../tipos'
import { fraseDaUltimaConferencia } from '../auditoria'
import type { ResultadoDaAcao } from './acaoNoBem'
import { FormularioDaAcao } from './FormularioDaAcao'
import { useAcaoNoBem } from './useAcaoNoBem'

type Termo = TermoDoLote<ResultadoDoPasso>

interface Props {
  bem: Ativo
  destinos: DestinosDoAlmoxarifado
  regras: RegrasDoPatrimonio
  /** Responde a frase do que não deu certo. */
  imprimirTermo: (termo: Termo) => Promise<string | null>
  /**
   * Called by 'Ler outro código', the way out of the card once an action is done.
   */
  aoFechar: () => void
}

/** Onde está um bem que se acabou de ler, e o que se pode fazer com ele. */
export function BemLido({ bem: contado, destinos, regras, imprimirTermo, aoFechar }: Props) {
  const { ator } = useAuth()
  const { data: eventos } = useCollection('ativos_eventos', onde('ativoId', '==', contado.id))
  // Events the good does not reflect yet are applied here, so a delivery made offline already
  // shows the new holder. Use bem below, not contado, or the card would offer actions for the old
  // state.
  const bem = comOQueFaltaContar(contado, eventos)
  const notificar = useToast()
  const conferencia = useAcaoNoBem(regras)
  const [acao, setAcao] = useState<AcaoDoBem | null>(null)
  // Once set, the buttons and the last-check sentence go away, and nothing here clears it, so a
  // mounted card takes one action. While the good's current state key still equals
  // feito.estadoNaHora, the card shows feito.previsto and hides the state badge. When the key
  // changes, the derived place takes over.
  const [feito, setFeito] = useState<ResultadoDaAcao | null>(null)
  // Filled by the form after a delivery and null after its other actions, so the print button
  // appears for deliveries alone.
  const [termo, setTermo] = useState<Termo | null>(null)

  // Without an ator both permissions are false, and the missing one for moving supplies its
  // sentence.
  const podeMover = !!ator && atorPode(ator, 'patrimonioMover')
  const { principais, outras, motivo } = acoesPermitidas(bem, {
    podeMover,
    podeBaixar: !!ator && atorPode(ator, 'patrimonioBaixa'),
    motivoSemMover: podeMover ? null : semPermissaoDeEstoque('patrimonioMover'),
  })
  // O servidor ainda não contou o que houve: mostra-se onde o bem vai estar.
  const esperando = feito?.estadoNaHora === chaveDoEstadoDoBem(bem) ? feito.previsto : undefined
  const { patrimonio, categoria, marca, modelo, serie, estado = 'disponivel', vistoEm } = bem

  async function agir(qual: AcaoDoBem) {
    // A check needs no fields, so it is written at once. Any other action just opens the form,
    // which does its own recording.
    if (qual !== 'conferir') return setAcao(qual)
    // An empty form and no proof go along. With no result, feito stays null, so the buttons remain
    // for another try and the hook's erro explains why.
    const resultado = await conferencia.registrar(qual, bem, {}, null)
    if (resultado) setFeito(resultado)
  }
  // Takes the variant first and returns the renderer, so the same button serves both lists of
  // actions. All of them are disabled while a check is being written, which stops a second tap
  // from recording it twice.
  const botao = (variante: 'primario' | 'secundario') => (qual: AcaoDoBem) => (
    <Botao
      key={qual}
      variante={variante}
      className="min-h-11"
      disabled={conferencia.gravando}
      onClick={() => void agir(qual)}
    >
      {rotulosDasAcoesDoBem[qual]}
    </Botao>
  )

  return (
    <Cartao className="flex flex-col gap-4">
      <div className="flex flex-wrap items-start gap-2">
        <div className="min-w-0 flex-1">
          <h3 className="font-semibold text-slate-900">{patrimonio}</h3>
          <p className="text-sm text-slate-600">{[categoria, marca, modelo, serie].filter(Boolean).join(' · ')}</p>
        </div>
        {!esperando && <Selo>{rotulosDosEstadosDoAtivo[estado]}</Selo>}
      </div>
      <p className="text-sm text-slate-700">
        <b>{esperando ?? ondeEstaOBem(bem)}</b>
        {!feito && ` — ${fraseDaUltimaConferencia(vistoEm ?? null, Date.now())}`}
      </p>
      {conferencia.erro && (
        <Aviso gravidade="impede" papel="alert">
          {conferencia.erro.frase}
        </Aviso>
      )}
      {feito ? (
        <Aviso gravidade={feito.semRede ? 'atencao' : 'certo'} papel="status">
          {feito.texto}
        </Aviso>
      ) : (
        <>
          {motivo && <p className="text-sm text-slate-600">{motivo}</p>}
          <div className="flex flex-wrap gap-2">
            {principais.map(botao('primario'))}
            {outras.map(botao('secundario'))}
          </div>
        </>
      )}
      <div className="flex flex-wrap gap-2 border-t border-slate-100 pt-3">
        {termo && (
          <Botao
            variante="secundario"
            className="min-h-11"
            onClick={async () => {
              // A returned sentence means the printing failed and is shown as an error; null stays
              // silent.
              const frase = await imprimirTermo(termo)
              if (frase) notificar(frase, 'error')
            }}
          >
            Imprimir o termo
          </Botao>
        )}
        <Botao variante="secundario" className="min-h-11" onClick={aoFechar}>
          Ler outro código
        </Botao>
      </div>
      {acao && (
        <FormularioDaAcao
          acao={acao}
          bem={bem}
          destinos={destinos}
          regras={regras}
          aoFechar={() => setAcao(null)}
          aoGravar={(resultado, doBem) => {
            // Closes the form before the outcome shows, so that feito replaces the buttons on a
            // card with no drawer over it.
            setAcao(null)
            setFeito(resultado)
            setTermo(doBem)
          }}
        />
      )}
    </Cartao>
  )
}
