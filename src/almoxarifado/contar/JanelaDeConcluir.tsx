/*
 * Confirms the end of a count, either concluding it or sending it for approval. Both paths save
 * the pending numbers first and then make the same server call; `decide` changes the texts here,
 * and the server's answer shapes the final sentence.
 */
import { useState } from 'react'
import { pluralizar } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { chamarAlmoxarifado, ehFaltaDeRede } from '../saldos/chamarAlmoxarifado'
import { contouNaContagem, type QuemConta } from '../saldos/contagem'
import type { ContagemDoAlmoxarifado } from '../tiposDoMaterial'
import { fraseDaConclusao } from './contagens'

const NAO_SALVOU = 'Não consegui salvar a última parte da contagem. Confira a internet e tente de novo.'

interface Props {
  contagem: ContagemDoAlmoxarifado
  quem: QuemConta
  /** O que esta pessoa faz vale já, sem aprovação. */
  decide: boolean
  porContar: number
  /**
   * Must reject when saving fails, since that rejection is what stops the conclusion.
   */
  salvarOsNumeros: () => Promise<void>
  aoFechar: () => void
}

export function JanelaDeConcluir({ contagem, quem, decide, porContar, salvarOsNumeros, aoFechar }: Props) {
  const [motivo, setMotivo] = useState('')
  // Someone who decides on a count they took part in has to say why. Whoever merely sends it for
  // approval is not asked.
  const tambemContou = decide && contouNaContagem(contagem, quem.uid)
  async function concluir() {
    // Saving comes before the call because the server would otherwise conclude without the last
    // numbers typed. A network failure is reworded, with the original kept as its cause; other
    // errors pass through untouched.
    await salvarOsNumeros().catch((causa: unknown) => {
      throw ehFaltaDeRede(causa) ? new Error(NAO_SALVOU, { cause: causa }) : causa
    })
    // This is false or an empty string when there is no reason to send, and spreading either adds
    // nothing, so the field is left out of the request rather than sent blank.
    const propria = tambemContou && motivo.trim()
    const resposta = await chamarAlmoxarifado({
      acao: 'contagemConcluir',
      contagemId: contagem.id,
      ...(propria && { motivoDaPropriaContagem: propria }),
    })
    return fraseDaConclusao(contagem.numero, resposta)
  }
  return (
    <JanelaDeAcao
      title={decide ? `Concluir a contagem ${contagem.numero}` : `Enviar a contagem ${contagem.numero} para aprovação`}
      aoFechar={aoFechar}
      fraseDoErro={erro => (erro as Error).message || 'Não consegui concluir.'}
      principal={{ rotulo: decide ? 'Concluir' : 'Enviar', oQueSeFazia: 'concluir a contagem', fazer: concluir }}
    >
      <p>
        {decide
          ? 'O que se contou passa a ser o saldo, com um documento de ajuste para as diferenças.'
          : 'Quem conta não decide o próprio resultado: outra pessoa confere as diferenças e conclui.'}
      </p>
      {porContar > 0 && (
        <p>{pluralizar(porContar, 'linha por contar fica como está', 'linhas por contar ficam como estão')}.</p>
      )}
      {tambemContou && (
        <CampoForm label="Por que conclui a própria contagem" required>
          <CaixaDeTexto rows={3} maxLength={500} value={motivo} aoMudar={setMotivo} />
        </CampoForm>
      )}
    </JanelaDeAcao>
  )
}
