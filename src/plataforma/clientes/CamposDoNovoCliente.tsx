/*
 * Draws the two steps of the new client form: first the company and its name in the system, then
 * the administrator, the brand and the start of the implantation. The form itself lives in the
 * parent: values and errors come in through PropsDaEtapa, and edits go out through mudar as
 * functions from the current form to the next. The CNPJ lookup works on a form with other field
 * names, so comReceita and semReceita translate to it and back. Both typed edits and lookup
 * answers therefore end in the same form.
 */
import { CamposDoEndereco } from '@/cadastro/empresas/CamposDoEndereco'
import { ConsultaNaReceita, type MudarFormulario, useConsultaNaReceita } from '@/cadastro/empresas/ConsultaNaReceita'
import type { FormularioComReceita } from '@/cadastro/empresas/fichaNoFormulario'
import { formatarCnpj } from '@/data/texto/documento'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { CAMPO_INTEIRO, GradeDoFormulario, SecaoDoFormulario, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { CampoDaLogo } from '@/shell/identidade/CampoDaLogo'
import { CampoDeCor } from '@/shell/identidade/CampoDeCor'
import { identidadePadrao } from '@/shell/identidade/identidade'
import { comSugestoes, type FormularioDoNovoCliente } from './formularioDoNovoCliente'

export interface PropsDaEtapa {
  form: FormularioDoNovoCliente
  erros: ErrosPorCampo<keyof FormularioDoNovoCliente>
  mudar: MudarFormulario<FormularioDoNovoCliente>
}

/**
 * Only the fields stored exactly as typed. The phones, the CNPJ and the orgId stay out because
 * their text is masked or normalised on the way in, and each has its own aoMudar.
 */
type CampoDeTexto = 'nomeDoAmbiente' | 'razaoSocial' | 'nomeFantasia' | 'emailContato' | 'adminNome' | 'adminEmail'

/**
 * Meant to be spread on a CampoTexto; what a field needs besides, such as type or onBlur, is
 * written after the spread.
 */
const campo = ({ form, mudar }: PropsDaEtapa, nome: CampoDeTexto) => ({
  value: form[nome],
  autoComplete: 'off',
  // Starts from atual and not from the form of this render, so a lookup answer that arrived in
  // between is not overwritten by the next keystroke.
  aoMudar: (texto: string) => mudar(atual => ({ ...atual, [nome]: texto })),
})

/** O formulário como a consulta do CNPJ o conhece. */
type ComReceita = FormularioComReceita & { resto: FormularioDoNovoCliente }
/**
 * resto carries the whole form along, so the fields the lookup does not know, such as adminNome or
 * cor, survive the round trip. razaoSocial travels as nome. endereco goes empty because the
 * address is in end, and semReceita does not read it back.
 */
const comReceita = (form: FormularioDoNovoCliente): ComReceita => ({
  resto: form,
  nome: form.razaoSocial,
  nomeFantasia: form.nomeFantasia,
  telefone: form.telefone,
  emailContato: form.emailContato,
  endereco: '',
  end: form.end,
  cnpj: form.cnpj,
  receita: form.receita,
})
/**
 * The way back lays the known fields over resto. cnpj is not among them, so the number stays as it
 * was in the form and the lookup cannot change it through here. nomeFantasia and emailContato may
 * come back without a value and become '', as the text fields expect a string. comSugestoes
 * receives both the new form and the one before the change.
 */
const semReceita = ({ resto, nome, nomeFantasia, telefone, emailContato, end, receita }: ComReceita) =>
  comSugestoes(
    {
      ...resto,
      razaoSocial: nome,
      nomeFantasia: nomeFantasia ?? '',
      telefone,
      emailContato: emailContato ?? '',
      end,
      receita,
    },
    resto,
  )

export function EtapaDaEmpresa(props: PropsDaEtapa) {
  const { form, erros, mudar } = props
  // Lets the lookup change the form in its own terms: the current form is translated, como is
  // applied, and the result is translated back. All of it happens inside mudar, so the starting
  // point is the form at that moment and not the one the lookup began with.
  const mudarPelaReceita: MudarFormulario<ComReceita> = como => mudar(atual => semReceita(como(comReceita(atual))))
  // A single lookup serves both the CNPJ field, which reports each new number to it, and the
  // ConsultaNaReceita block, which receives the same object; a second call to the hook would leave
  // the two out of step.
  const consulta = useConsultaNaReceita(mudarPelaReceita)
  const editarCnpj = (texto: string) => {
    // 18 is the length of a complete CNPJ with its punctuation: 14 digits plus two dots, a slash
    // and a hyphen. Anything typed beyond that is cut.
    const cnpj = formatarCnpj(texto).slice(0, 18)
    mudar(atual => ({ ...atual, cnpj }))
    // form is still the one of this render, with the CNPJ from before the keystroke, which is why
    // the new number goes as an argument of its own.
    consulta.mudarNumero(cnpj, comReceita(form), false)
  }
  // Ticking semCnpj hides the company fields but changes only that flag, so what was typed is
  // there again when it is unticked. The name in the system and the orgId are asked for in both
  // cases. Leaving the name field runs comSugestoes over the form, so suggestions wait for the
  // finished name instead of following each letter. The orgId is normalised while typing: 'Minha
  // Loja' becomes 'minha-loja', with a run of spaces turned into one hyphen.
  return (
    <>
      <SecaoDoFormulario id="empresa-do-cliente" titulo="Empresa">
        <LinhaDeMarcar
          checked={form.semCnpj}
          aoMudar={semCnpj => mudar(atual => ({ ...atual, semCnpj }))}
          detalhe="O cliente cadastra a empresa depois, dentro do sistema dele."
        >
          Ainda não tem CNPJ
        </LinhaDeMarcar>
        {!form.semCnpj && (
          <>
            <GradeDoFormulario>
              <CampoForm label="CNPJ" required error={erros.cnpj}>
                <CampoTexto value={form.cnpj} placeholder="00.000.000/0000-00" autoFocus aoMudar={editarCnpj} />
              </CampoForm>
              <CampoForm label="Razão social" required error={erros.razaoSocial}>
                <CampoTexto {...campo(props, 'razaoSocial')} />
              </CampoForm>
              <div className={CAMPO_INTEIRO}>
                <ConsultaNaReceita form={comReceita(form)} mudar={mudarPelaReceita} consulta={consulta} />
              </div>
              <CampoForm label="Nome fantasia">
                <CampoTexto {...campo(props, 'nomeFantasia')} />
              </CampoForm>
              <CampoForm label="Telefone">
                <CampoTexto
                  value={form.telefone}
                  inputMode="tel"
                  aoMudar={texto => mudar(atual => ({ ...atual, telefone: mascaraDeTelefone(texto) }))}
                />
              </CampoForm>
              <CampoForm label="E-mail da empresa">
                <CampoTexto {...campo(props, 'emailContato')} type="email" />
              </CampoForm>
            </GradeDoFormulario>
            <SubsecaoDoFormulario titulo="Endereço">
              <CamposDoEndereco valor={form.end} mudar={como => mudar(atual => ({ ...atual, end: como(atual.end) }))} />
            </SubsecaoDoFormulario>
          </>
        )}
      </SecaoDoFormulario>
      <SecaoDoFormulario id="ambiente-do-cliente" titulo="No sistema">
        <GradeDoFormulario>
          <CampoForm label="Nome no sistema" required error={erros.nomeDoAmbiente} hint="No menu e no alto dos papéis.">
            <CampoTexto {...campo(props, 'nomeDoAmbiente')} onBlur={() => mudar(atual => comSugestoes(atual))} />
          </CampoForm>
          <CampoForm
            label="Código do ambiente"
            required
            error={erros.orgId}
            hint="As pessoas o digitam para entrar. Não muda depois."
          >
            <CampoTexto
              value={form.orgId}
              autoCapitalize="none"
              spellCheck={false}
              autoComplete="off"
              maxLength={30}
              aoMudar={texto => mudar(atual => ({ ...atual, orgId: texto.toLowerCase().replace(/\s+/g, '-') }))}
            />
          </CampoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>
    </>
  )
}

export function EtapaDoAcesso(props: PropsDaEtapa) {
  const { form, erros, mudar } = props
  // The colour picker shows identidadePadrao.corPrimaria while form.cor is empty, but that default
  // is not written to the form: cor stays empty until someone picks a colour. Logo, colour and
  // WhatsApp carry no error slot, unlike the administrator's name and e-mail.
  return (
    <>
      <SecaoDoFormulario id="admin-do-cliente" titulo="Quem administra">
        <GradeDoFormulario>
          <CampoForm label="Nome" required error={erros.adminNome}>
            <CampoTexto {...campo(props, 'adminNome')} autoFocus />
          </CampoForm>
          <CampoForm label="E-mail" required error={erros.adminEmail} hint="É com ele que a pessoa entra.">
            <CampoTexto {...campo(props, 'adminEmail')} type="email" />
          </CampoForm>
          <CampoForm label="WhatsApp" hint="Para mandar o acesso.">
            <CampoTexto
              value={form.adminWhatsapp}
              inputMode="tel"
              aoMudar={texto => mudar(atual => ({ ...atual, adminWhatsapp: mascaraDeTelefone(texto) }))}
            />
          </CampoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>
      <SecaoDoFormulario id="marca-do-cliente" titulo="Marca" descricao="O cliente pode mudá-la depois.">
        <GradeDoFormulario>
          <GrupoForm label="Logo">
            <CampoDaLogo
              valor={form.logoDataUrl}
              aoMudar={logoDataUrl => mudar(atual => ({ ...atual, logoDataUrl }))}
            />
          </GrupoForm>
          <CampoForm label="Cor">
            <CampoDeCor
              rotulo="Cor"
              valor={form.cor || identidadePadrao.corPrimaria}
              aoMudar={cor => mudar(atual => ({ ...atual, cor }))}
            />
          </CampoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>
      <LinhaDeMarcar
        checked={form.iniciarImplantacao}
        aoMudar={iniciarImplantacao => mudar(atual => ({ ...atual, iniciarImplantacao }))}
        detalhe="Cria os links por onde o cliente manda os dados dele."
      >
        Iniciar a implantação por links
      </LinhaDeMarcar>
    </>
  )
}
