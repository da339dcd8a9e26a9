/*
 * Asks for a reason and then refuses or cancels one requisition, according to como. The typed text
 * is the only state here; fazer is handed to JanelaDeAcao and speaks to it through its outcome, a
 * returned sentence on success or a thrown error whose message fraseDoErro extracts.
 */
import { useState } from 'react'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { chamarAlmoxarifado } from '../saldos/chamarAlmoxarifado'
import { problemaDaRecusa } from '../saldos/decidirRequisicao'
import type { RequisicaoDoAlmoxarifado } from '../tiposDoMaterial'

interface Props {
  requisicao: RequisicaoDoAlmoxarifado
  como: 'recusar' | 'cancelar'
  aoFechar: () => void
}

/** Por que se recusa, ou se cancela, uma requisição. */
export function JanelaDoMotivo({ requisicao: { id, numero }, como, aoFechar }: Props) {
  const [motivo, setMotivo] = useState('')
  const recusa = como === 'recusar'
  async function fazer() {
    if (recusa) {
      const problema = problemaDaRecusa(motivo)
      // Thrown rather than shown here, so a reason that fails the check takes the same path as a
      // failed call. It happens before the request, so nothing is sent.
      if (problema) throw new Error(problema)
      await chamarAlmoxarifado({
        acao: 'requisicaoDecidir',
        requisicaoId: id,
        decisao: 'recusar',
        observacao: motivo.trim(),
      })
      return `Requisição ${numero} recusada.`
    }
    // Cancelling is an action of its own and carries the text as motivo, while a refusal is one of
    // the decisions of requisicaoDecidir and carries it as observacao.
    await chamarAlmoxarifado({ acao: 'requisicaoCancelar', requisicaoId: id, motivo })
    return `Requisição ${numero} cancelada.`
  }
  return (
    <JanelaDeAcao
      title={`${recusa ? 'Recusar' : 'Cancelar'} a requisição ${numero}`}
      aoFechar={aoFechar}
      fraseDoErro={erro => (erro as Error).message}
      sair="Voltar"
      principal={{
        rotulo: recusa ? 'Recusar' : 'Cancelar a requisição',
        oQueSeFazia: `${como} a requisição`,
        fazer,
      }}
    >
      <p>
        {recusa
          ? 'Quem pediu lê o motivo.'
          : 'O que ainda falta entregar deixa de estar reservado. O que já saiu continua com quem recebeu.'}
      </p>
      <CampoForm label="Por quê" required>
        <CaixaDeTexto rows={3} maxLength={500} value={motivo} aoMudar={setMotivo} />
      </CampoForm>
    </JanelaDeAcao>
  )
}
