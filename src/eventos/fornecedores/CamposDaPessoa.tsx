/*
 * Draws the fields for one person on a supplier's team and keeps no state of its own. Values come
 * from form, and each edit goes up through mudar as a change to a single field. The CPF and
 * telephone are formatted and the plate is put in capitals before they reach the form, so typing
 * abc1d23 stores ABC1D23. The signed-card declaration appears only while the link is 'clt'; hiding
 * it sends no change to declaraCarteira.
 */
import { formatarCpf } from '@/data/texto/documento'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { type FormularioDaPessoa, VINCULOS } from './pessoaDeTerceiro'

interface Props {
  form: FormularioDaPessoa
  /**
   * Receives only the field that changed, such as { nome }, so the owner has to merge it into the
   * current form. Replacing the form with it would lose the other fields.
   */
  mudar: (mudanca: Partial<FormularioDaPessoa>) => void
}

/** Os mesmos na casa e na página da equipe do fornecedor. */
export const CamposDaPessoa = ({ form, mudar }: Props) => (
  <GradeDoFormulario>
    <CampoForm label="Nome completo" required className={CAMPO_INTEIRO}>
      <CampoTexto maxLength={160} value={form.nome} aoMudar={nome => mudar({ nome })} />
    </CampoForm>
    <CampoForm label="CPF" required>
      <CampoTexto inputMode="numeric" value={form.cpf} aoMudar={cpf => mudar({ cpf: formatarCpf(cpf) })} />
    </CampoForm>
    <CampoForm label="Função no evento" required>
      <CampoTexto maxLength={80} value={form.funcao} aoMudar={funcao => mudar({ funcao })} />
    </CampoForm>
    <CampoForm label="Telefone">
      <CampoTexto
        type="tel"
        value={form.telefone}
        aoMudar={telefone => mudar({ telefone: mascaraDeTelefone(telefone) })}
      />
    </CampoForm>
    <CampoForm label="Nascimento">
      <CampoData nascimento value={form.dataNascimento} aoMudar={dataNascimento => mudar({ dataNascimento })} />
    </CampoForm>
    <CampoForm label="Vínculo com a empresa">
      <Selecao
        value={form.vinculo}
        vazio="Não informado"
        ordenar={false}
        opcoes={VINCULOS}
        aoEscolher={vinculo => mudar({ vinculo })}
      />
    </CampoForm>
    <CampoForm label="Placa do veículo">
      <CampoTexto maxLength={8} value={form.placa} aoMudar={placa => mudar({ placa: placa.toUpperCase() })} />
    </CampoForm>
    {form.vinculo === 'clt' && (
      <LinhaDeMarcar
        className={CAMPO_INTEIRO}
        checked={form.declaraCarteira}
        aoMudar={declaraCarteira => mudar({ declaraCarteira })}
      >
        Declaro que esta pessoa tem carteira assinada pela empresa
      </LinhaDeMarcar>
    )}
  </GradeDoFormulario>
)
