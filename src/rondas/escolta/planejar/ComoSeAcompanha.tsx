/*
 * Draws the switches that say how the client follows the mission and how the crew proves its
 * departure. Every switch sends a one-field patch to the parent, which owns the form. Two parts
 * depend on another switch: the photo option on the face confirmation, and the contra-senha on the
 * client closing the service. Hiding either part leaves its value in the form as it was.
 */
import { useState } from 'react'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Botao } from '@/data/ui/pagina/Botao'
import type { FormularioDeEscolta } from '../formularioDaEscolta'

interface PropsDaContraSenha {
  form: FormularioDeEscolta
  /**
   * Any falsy value stands for no error, so the result of a check can be passed straight in.
   */
  erro: string | false | null | undefined
  mudar: (mudanca: Partial<FormularioDeEscolta>) => void
}

function ContraSenha({ form, erro, mudar }: PropsDaContraSenha) {
  // Lives only while this component is mounted. Switching the client's closing off and on again
  // brings back the note, though text already typed remains in form.contraSenha.
  const [trocando, setTrocando] = useState(false)
  // The stored contra-senha is not displayed, only the fact that there is one. The input appears
  // when none is stored, or after "Trocar".
  if (form.contraSenhaGuardada && !trocando)
    return (
      <NotaDoFormulario>
        Há uma contra-senha guardada.{' '}
        <Botao variante="escritorio" onClick={() => setTrocando(true)}>
          Trocar
        </Botao>
      </NotaDoFormulario>
    )
  // Required only when nothing is stored yet; during a replacement the field is not marked as
  // required.
  return (
    <CampoForm
      label="Contra-senha"
      required={!form.contraSenhaGuardada}
      error={erro}
      hint="Combine com quem recebe o serviço. Depois de salva, ninguém a vê."
    >
      <CampoTexto
        maxLength={40}
        autoComplete="off"
        value={form.contraSenha}
        aoMudar={contraSenha => mudar({ contraSenha })}
      />
    </CampoForm>
  )
}

interface Props {
  form: FormularioDeEscolta
  mudar: (mudanca: Partial<FormularioDeEscolta>) => void
  erroDaContraSenha: PropsDaContraSenha['erro']
}

/** O que o cliente recebe e confirma, e o que a guarnição prova. */
export function ComoSeAcompanha({ form, mudar, erroDaContraSenha }: Props) {
  // The same mudar serves the switches and ContraSenha, so the text typed there lands in the same
  // form that the parent saves.
  return (
    <>
      <div>
        <LinhaDeMarcar
          checked={form.avisarClienteNosPontos}
          aoMudar={avisarClienteNosPontos => mudar({ avisarClienteNosPontos })}
        >
          Avisar o cliente a cada ponto de controle
        </LinhaDeMarcar>
        <LinhaDeMarcar checked={form.confirmacaoFacial} aoMudar={confirmacaoFacial => mudar({ confirmacaoFacial })}>
          Confirmar a saída pelo rosto de cada um
        </LinhaDeMarcar>
        {form.confirmacaoFacial && (
          <LinhaDeMarcar
            checked={form.fotoDoRostoNoRelatorio}
            aoMudar={fotoDoRostoNoRelatorio => mudar({ fotoDoRostoNoRelatorio })}
          >
            Pôr a foto dos rostos no relatório
          </LinhaDeMarcar>
        )}
        <LinhaDeMarcar
          checked={form.baixaPeloCliente}
          aoMudar={baixaPeloCliente => mudar({ baixaPeloCliente })}
          detalhe="Pelo link, com a assinatura e a contra-senha."
        >
          O cliente dá a baixa do serviço
        </LinhaDeMarcar>
      </div>
      {form.baixaPeloCliente && <ContraSenha form={form} erro={erroDaContraSenha} mudar={mudar} />}
    </>
  )
}
