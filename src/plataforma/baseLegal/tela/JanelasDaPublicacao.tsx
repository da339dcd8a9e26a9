/*
 * Holds the two windows that act on an existing publication: one passes it to the next stage, the
 * other undoes it. Both keep their typed fields locally, hand an async action to JanelaDeAcao, and
 * in it wait for mudarPublicacao before telling the parent and returning the closing message. If
 * the call rejects, neither of those last steps happens.
 */
import { useState } from 'react'
import { proximoEstagio, rotulosDosEstagios } from '@/contador/valores/agente'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { mudarPublicacao } from '../chamadas'
import type { PublicacaoNaBase } from '../tipos'
import { CampoDeConfirmacao } from './CampoDeConfirmacao'
import { EscolhaDeClientes } from './EscolhaDeClientes'
import type { BaseFiscalLida } from './useBaseFiscal'

interface Props {
  publicacao: PublicacaoNaBase
  rotulo: string
  lida: BaseFiscalLida
  aoMudar: () => void
  aoFechar: () => void
}

export function JanelaDoEstagio({ publicacao, rotulo, lida, aoMudar, aoFechar }: Props) {
  // Starts from the clients of the current stage, so widening a publication means adding to them
  // instead of choosing again.
  const [ambientes, setAmbientes] = useState(publicacao.ambientesDoDegrau)
  const [confirmacao, setConfirmacao] = useState('')
  const degrau = proximoEstagio(publicacao.degrau)
  // Null means there is no further stage, and 'ficticio' is not offered as a destination. The test
  // also narrows degrau for the code below, and sits after the hooks so that they run on each
  // render.
  if (degrau === null || degrau === 'ficticio') return null
  const passar = async () => {
    const ambientesDoDegrau = degrau === 'todos' ? [] : ambientes
    await mudarPublicacao({ acao: 'avancar', publicacaoId: publicacao.id, degrau, ambientesDoDegrau, confirmacao })
    aoMudar()
    return `${rotulo}: agora em “${rotulosDosEstagios[degrau]}”.`
  }
  return (
    <JanelaDeAcao
      title={`Passar para: ${rotulosDosEstagios[degrau]}`}
      subtitulo={rotulo}
      principal={{ rotulo: 'Passar', oQueSeFazia: 'passar a publicação adiante', fazer: passar }}
      aoFechar={aoFechar}
    >
      {degrau === 'todos' ? (
        <NotaDoFormulario>O valor passa a valer nas contas de todos os clientes.</NotaDoFormulario>
      ) : (
        <EscolhaDeClientes
          clientes={lida.clientes}
          escolhidos={ambientes}
          mudar={setAmbientes}
          erro={lida.erros.clientes}
        />
      )}
      <CampoDeConfirmacao gesto="avancar" valor={confirmacao} mudar={setConfirmacao} />
    </JanelaDeAcao>
  )
}

/**
 * Takes no lida because undoing involves no choice of clients. The reason and the confirmation
 * word travel in the same request.
 */
export function JanelaDeDesfazer({ publicacao, rotulo, aoMudar, aoFechar }: Omit<Props, 'lida'>) {
  const [motivo, setMotivo] = useState('')
  const [confirmacao, setConfirmacao] = useState('')
  const desfazer = async () => {
    await mudarPublicacao({ acao: 'desfazer', publicacaoId: publicacao.id, motivo, confirmacao })
    aoMudar()
    return `${rotulo}: desfeita. Volta a valer o que valia antes.`
  }
  return (
    <JanelaDeAcao
      title="Desfazer a publicação"
      subtitulo={rotulo}
      principal={{ rotulo: 'Desfazer', oQueSeFazia: 'desfazer a publicação', fazer: desfazer }}
      aoFechar={aoFechar}
    >
      <NotaDoFormulario>As contas voltam ao valor anterior. Os meses já fechados ficam como estão.</NotaDoFormulario>
      <CampoForm label="Por que desfaz" required>
        <CaixaDeTexto rows={2} maxLength={500} value={motivo} aoMudar={setMotivo} />
      </CampoForm>
      <CampoDeConfirmacao gesto="desfazer" valor={confirmacao} mudar={setConfirmacao} />
    </JanelaDeAcao>
  )
}
