/*
 * Shows the actions a service invoice allows at this moment and carries them out. The rules on the
 * note, the user's edit permission and any approval request decide which buttons appear.
 * Cancelling and substituting go through a window that collects a reason, while downloads and
 * status queries run at once. All of them pass through the same rodar, whose busy flag disables
 * the buttons.
 */
import { Download, RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { idDoPedidoDoFaturamento, precisaDeAprovacao } from '../aprovar/alcadaDoFaturamento'
import { pedirAprovacaoDoFaturamento } from '../aprovar/pedidos'
import { creditoDaFatura } from '../fatura/dinheiroDaFatura'
import { useControlesDoFaturamento } from '../fechamento/useControlesDoFaturamento'
import { municipioPorIbge } from '../fiscal/municipios'
import type { Fatura, NotaFiscalServico as Nota } from '../tipos'
import type { ListasDaNota } from './contextoDaNota'
import { JanelaDeCancelarOuSubstituir } from './JanelaDeCancelarOuSubstituir'
import { baixarArquivoDaNota, nfseAcao, pedirCancelamentoDaNfse } from './nfse'
import { pedidoDeCancelamentoDaNota } from './pedidoDeCancelamentoDaNota'
import { podeCancelarNota, podeSubstituirNota } from './regrasDaNota'
import { notaAutorizada, notaEmAndamento, numeroDaNota } from './situacaoDaNota'
import { useAcaoDaNota } from './useAcaoDaNota'

export interface PropsDaNota {
  nota: Nota
  fatura: Fatura
  /** Todas as da fatura. */
  notas: readonly Nota[]
  listas: ListasDaNota
}

const AVISO_DA_SUBSTITUICAO =
  'A substituta sai com os dados de agora da fatura e do cadastro. Quando for autorizada, esta passa a constar como substituída. Competência, código do serviço e local da prestação não podem mudar.'

/**
 * The leading space matters: this text is glued straight onto the substitution warning when the
 * invoice has a credit.
 */
const AVISO_DO_CREDITO = ' A nota nova leva o valor cheio de novo: o crédito fica só na fatura.'

export function AcoesDaNota({ nota, fatura, notas, listas: { config, hoje } }: PropsDaNota) {
  // One value for both windows, so they can never be open together; null means neither is.
  const [janela, setJanela] = useState<'cancelar' | 'substituir' | null>(null)
  const [{ ocupado, rodar }, { ator }] = [useAcaoDaNota(), useAuth()]
  const { alcada, quem, pedidos } = useControlesDoFaturamento()
  // Only cancelling, substituting and the notice about cancellation depend on this; downloading
  // and querying stay available to users who cannot edit.
  const edita = !!ator && atorPode(ator, 'editar')
  // Its motivo serves two places: it explains a refusal above the buttons when pode is false, and
  // opens the warning in the cancel window.
  const cancelamento = podeCancelarNota(nota, municipioPorIbge(config, nota.municipioPrestacaoIbge), hoje, notas)
  // The id is derived from the action and the note, so a request made earlier is found again
  // without storing a reference on the note. While it is pending, the cancel button gives way to a
  // notice naming who asked.
  const pedido = pedidos.find(({ id }) => id === idDoPedidoDoFaturamento('cancelar-nfse', nota.id))
  const aguarda = pedido?.status === 'pendente'
  // The limit is checked against the service value in cents, and only while no request exists for
  // this note.
  const pedeAprovacao =
    !pedido && precisaDeAprovacao('cancelar-nfse', { valorCentavos: nota.valores.servicoCentavos }, alcada).precisa

  // Both paths resolve to an object with texto, as rodarEFechar expects. Above the limit nothing
  // is cancelled here: the call only files a request, and the message says so.
  async function cancelar(motivo: string) {
    if (!pedeAprovacao) return pedirCancelamentoDaNfse(nota.id, motivo)
    await pedirAprovacaoDoFaturamento(pedidoDeCancelamentoDaNota(nota, fatura, motivo), quem)
    return { texto: 'Pedido de cancelamento enviado — quem aprovar cancela a nota (fila "Aguardando aprovação").' }
  }

  // The window closes only on success, so after a failure it stays open for another try. The
  // result is also returned to the window that confirmed.
  async function rodarEFechar(acao: () => Promise<{ texto: string }>) {
    const deuCerto = await rodar(acao)
    if (deuCerto) setJanela(null)
    return deuCerto
  }

  // Without as const, variante would widen to string and lose the literal type when spread into
  // the buttons.
  const botao = { variante: 'secundario', disabled: ocupado } as const
  return (
    <>
      {edita && notaAutorizada(nota) && (aguarda || !cancelamento.pode) && (
        <p className="text-sm text-slate-600">
          {cancelamento.pode ? `O cancelamento pedido por ${pedido?.porNome} aguarda aprovação.` : cancelamento.motivo}
        </p>
      )}
      <div className="flex flex-wrap gap-2 empty:hidden">
        {nota.chaveAcesso &&
          (['pdf', 'xml'] as const).map(tipo => (
            <Botao
              key={tipo}
              {...botao}
              icone={<Download size={16} />}
              onClick={() => rodar(() => baixarArquivoDaNota(nota.id, tipo))}
            >
              {tipo.toUpperCase()}
            </Botao>
          ))}
        {notaEmAndamento(nota) && (
          <Botao
            {...botao}
            icone={<RefreshCw size={16} />}
            onClick={() => rodar(() => nfseAcao({ acao: 'consultar', notaId: nota.id }))}
          >
            Consultar agora
          </Botao>
        )}
        {edita && podeSubstituirNota(nota, notas).pode && (
          <Botao {...botao} onClick={() => setJanela('substituir')}>
            Substituir
          </Botao>
        )}
        {edita && cancelamento.pode && !aguarda && (
          <Botao {...botao} onClick={() => setJanela('cancelar')}>
            Cancelar a nota
          </Botao>
        )}
      </div>
      <JanelaDeCancelarOuSubstituir
        aberta={janela === 'cancelar'}
        titulo={`Cancelar a NFS-e ${numeroDaNota(nota)}`}
        aviso={`${cancelamento.motivo}${pedeAprovacao ? ' O valor passa da alçada: outra pessoa precisa aprovar.' : ''}`}
        aoFechar={() => setJanela(null)}
        aoConfirmar={motivo => rodarEFechar(() => cancelar(motivo))}
      />
      <JanelaDeCancelarOuSubstituir
        aberta={janela === 'substituir'}
        comCodigo
        titulo={`Substituir a NFS-e ${numeroDaNota(nota)}`}
        aviso={`${AVISO_DA_SUBSTITUICAO}${creditoDaFatura(fatura) ? AVISO_DO_CREDITO : ''}`}
        aoFechar={() => setJanela(null)}
        aoConfirmar={(motivo, codigo) =>
          rodarEFechar(() => nfseAcao({ acao: 'substituir', notaId: nota.id, motivo, codigo }))
        }
      />
    </>
  )
}
