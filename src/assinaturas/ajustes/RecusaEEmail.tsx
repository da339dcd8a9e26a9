/*
 * Draws the fields for the reasons for refusal, the closing of the e-mails and how much of the CPF
 * the stamp shows. Each control reads its value from form and sends only its own field to mudar;
 * the list of reasons is left to EditorDeMotivosDeRecusa.
 */
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { tamanhoMaximoDaAssinaturaDoEmail } from '../envelope/constantes'
import { EditorDeMotivosDeRecusa } from './EditorDeMotivosDeRecusa'
import type { PartesDoFormulario } from './FormularioDosAjustes'

/**
 * With as const, valor stays the literal 'parcial' or 'completo' and not a plain string, so the
 * choice fits cpfNoCarimbo.
 */
const CPF_NO_CARIMBO = [
  { valor: 'parcial', titulo: 'Em parte', ajuda: '***.982.247-**' },
  { valor: 'completo', titulo: 'Inteiro', ajuda: 'Quem receber o documento vê o CPF de quem assinou.' },
] as const

/**
 * Length is limited while typing, but a link in the closing is only caught by errosDaConfig.
 */
export const RecusaEEmail = ({ form, mudar, erros }: PartesDoFormulario) => (
  <>
    <GrupoForm label="Motivos entre os quais escolhe quem recusa" error={erros.motivosDeRecusa}>
      <EditorDeMotivosDeRecusa motivos={form.motivosDeRecusa} aoMudar={motivosDeRecusa => mudar({ motivosDeRecusa })} />
    </GrupoForm>
    <CampoForm
      label="Assinatura do e-mail"
      hint="O fecho das cartas, sem links: o único link do e-mail é o do documento."
      error={erros.assinaturaDoEmail}
      className="max-w-2xl"
    >
      <CaixaDeTexto
        maxLength={tamanhoMaximoDaAssinaturaDoEmail}
        value={form.assinaturaDoEmail}
        aoMudar={assinaturaDoEmail => mudar({ assinaturaDoEmail })}
      />
    </CampoForm>
    <CartoesDeOpcao
      rotulo="CPF no carimbo da assinatura"
      valor={form.cpfNoCarimbo}
      opcoes={CPF_NO_CARIMBO}
      aoMudar={cpfNoCarimbo => mudar({ cpfNoCarimbo })}
    />
  </>
)
