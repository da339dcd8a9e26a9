/*
 * Draws three sections of the client form: identification, invoice and billing. The sections do
 * not keep the form themselves: values come in through form, and changes go out through mudar as
 * functions of the current form, so an edit to one field does not bring back old values of the
 * others. Plain fields are wired by ligarAoFormulario; changes that touch several fields together,
 * such as document and person type, are written out here.
 */
import { documentoFormatado, limparDocumento, ROTULOS_DO_DOCUMENTO } from '@/data/texto/documento'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { ligarAoFormulario } from '@/data/ui/formulario/ligarAoFormulario'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao, SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, SecaoDoFormulario, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import type { OpcaoDeFiltro } from '@/data/ui/listas/opcoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { AvisoDeDocumentoExistente } from '@/data/ui/pessoas/repetidos'
import { CamposDoEndereco } from '../empresas/CamposDoEndereco'
import { ConsultaNaReceita, type MudarFormulario, useConsultaNaReceita } from '../empresas/ConsultaNaReceita'
import type { Cliente } from '../tipos'
import { CamposDaCobranca, CamposDoCalendario } from './CamposDaCobranca'
import type { FormularioDoCliente } from './formularioDoCliente'
import { rotulosDoTomador } from './tomador'

export interface PropsDaSecao {
  form: FormularioDoCliente
  erros: ErrosPorCampo
  mudar: MudarFormulario<FormularioDoCliente>
  /** Nulo enquanto o cliente não foi gravado. */
  guardado: Cliente | null
  clientes: readonly Cliente[]
  /** Quem usa o sistema. */
  equipe: readonly OpcaoDeFiltro[]
}

/**
 * The keys are the values kept in tipoPessoa, so choosing a label stores PJ or PF. Switching also
 * reformats the document already typed for the new type.
 */
const TIPOS_DE_PESSOA = { PJ: 'Pessoa jurídica', PF: 'Pessoa física' }

/**
 * The form's current status is added to these when the selection is drawn, without repeats: Ativo
 * still gives two options, while a stored Suspenso would give three and remain selectable.
 */
const SITUACOES = ['Ativo', 'Inativo']

export function SecaoDaIdentificacao({ aoAbrir, ...props }: PropsDaSecao & { aoAbrir: (cliente: Cliente) => void }) {
  const { form, erros, mudar, guardado, clientes, equipe } = props
  // Held here rather than in the lookup panel because the document field must report its edits to
  // it as well. The hook runs for PF too, where only the panel is hidden, since hooks cannot be
  // called conditionally.
  const consulta = useConsultaNaReceita(mudar)
  const { tipoPessoa, responsavelId, responsavelNome } = form
  // The stored person may be missing from equipe, for instance while the team is still empty. With
  // u9 stored and a team of u1 and u2, the options become u9, u1, u2, so the current choice is
  // still on offer with its stored name.
  const conhecido = !responsavelId || equipe.some(({ id }) => id === responsavelId)
  const responsaveis = conhecido ? equipe : [{ id: responsavelId, nome: responsavelNome }, ...equipe]

  function editarDocumento(texto: string) {
    // Whatever passes 14 characters after cleaning, the length of a CNPJ, is cut. The current type
    // is only an input: the type that comes back is the one stored with the text.
    const { texto: cnpj, tipo } = documentoFormatado(limparDocumento(texto).slice(0, 14), tipoPessoa)
    mudar(atual => ({ ...atual, cnpj, tipoPessoa: tipo }))
    // form is still the one from this render, with the document as it was before this edit, so the
    // new number goes separately. The last argument tells whether the client is already stored.
    consulta.mudarNumero(cnpj, form, guardado !== null)
  }

  return (
    <SecaoDoFormulario id="identificacao" titulo="Identificação">
      <Segmentos
        rotulo="Tipo de pessoa"
        valor={tipoPessoa}
        opcoes={TIPOS_DE_PESSOA}
        aoMudar={tipo =>
          mudar(atual => ({ ...atual, tipoPessoa: tipo, cnpj: documentoFormatado(atual.cnpj, tipo).texto }))
        }
      />
      <GradeDoFormulario>
        <div>
          <CampoForm label={ROTULOS_DO_DOCUMENTO[tipoPessoa]} required error={erros.cnpj}>
            <CampoTexto
              {...ligarAoFormulario(props, 'cnpj')}
              id="cliente-documento"
              autoFocus={!guardado && !form.cnpj}
              placeholder={tipoPessoa === 'PF' ? '000.000.000-00' : '00.000.000/0000-00'}
              aoMudar={editarDocumento}
            />
          </CampoForm>
          <AvisoDeDocumentoExistente
            colecao="clientes"
            dados={{ cnpj: form.cnpj }}
            itens={clientes}
            editId={guardado?.id}
            aoAbrir={aoAbrir}
          />
        </div>
        <CampoForm label={tipoPessoa === 'PF' ? 'Nome' : 'Razão social'} required error={erros.nome}>
          <CampoTexto {...ligarAoFormulario(props, 'nome')} id="cliente-nome" />
        </CampoForm>
        {tipoPessoa === 'PJ' && (
          <div className={CAMPO_INTEIRO}>
            <ConsultaNaReceita form={form} mudar={mudar} consulta={consulta} />
          </div>
        )}
        <CampoForm label="Telefone">
          <CampoTexto
            {...ligarAoFormulario(props, 'telefone', mascaraDeTelefone)}
            inputMode="tel"
            placeholder="(00) 00000-0000"
          />
        </CampoForm>
        <CampoForm
          label="Situação"
          hint={
            form.status === 'Inativo' &&
            'Continua nos papéis antigos. Os contratos dele não acabam com isto: encerre-os em Contratos.'
          }
        >
          <Selecao {...ligarAoFormulario(props, 'status')} opcoes={[...new Set([...SITUACOES, form.status])]} />
        </CampoForm>
        <CampoForm label="Contato principal">
          <CampoTexto {...ligarAoFormulario(props, 'contatoNome')} />
        </CampoForm>
        <CampoForm label="Cargo do contato">
          <CampoTexto {...ligarAoFormulario(props, 'contatoCargo')} />
        </CampoForm>
        <CampoForm label="Quem cuida dele aqui">
          <SelecaoComBusca
            ordenar
            value={responsavelId}
            aoEscolher={responsavelId => {
              // Looks in responsaveis rather than equipe, so picking the stored person again keeps
              // the name even when they are not in the team. An id with no match gives an empty
              // name.
              const nome = responsaveis.find(({ id }) => id === responsavelId)?.nome ?? ''
              mudar(atual => ({ ...atual, responsavelId, responsavelNome: nome }))
            }}
            vazio="Ninguém em especial"
            opcoes={responsaveis}
          />
        </CampoForm>
      </GradeDoFormulario>
    </SecaoDoFormulario>
  )
}

/**
 * The address fields send a function over the address alone; it is applied to end inside the
 * current form, so the other fields stay as they are.
 */
export function SecaoDaNota(props: PropsDaSecao) {
  const { form, mudar } = props
  return (
    <SecaoDoFormulario id="nota" titulo="Nota fiscal" descricao="O que a nota diz de quem contrata, e o que ele retém.">
      <GradeDoFormulario>
        <CampoForm label="Tipo de tomador">
          <Selecao {...ligarAoFormulario(props, 'tipoTomador')} vazio="Não informado" opcoes={rotulosDoTomador} />
        </CampoForm>
        <CampoForm label="Optante do Simples Nacional">
          <Selecao
            {...ligarAoFormulario(props, 'optanteSimples')}
            vazio="Não informado"
            opcoes={{ sim: 'Sim', nao: 'Não' }}
          />
        </CampoForm>
        <CampoForm label="Inscrição municipal">
          <CampoTexto {...ligarAoFormulario(props, 'inscricaoMunicipal')} />
        </CampoForm>
      </GradeDoFormulario>
      <SubsecaoDoFormulario titulo="Endereço fiscal">
        <CamposDoEndereco valor={form.end} mudar={como => mudar(atual => ({ ...atual, end: como(atual.end) }))} />
      </SubsecaoDoFormulario>
    </SecaoDoFormulario>
  )
}

/**
 * Without veDinheiro only the billing preferences disappear; the calendar and the automatic
 * billing switch stay. A client is left out of its own list of possible payers; one not yet stored
 * has no id to exclude, so the full list is offered.
 */
export function SecaoDoFaturamento({ veDinheiro, ...props }: PropsDaSecao & { veDinheiro: boolean }) {
  const { form, mudar, guardado, clientes, equipe } = props
  return (
    <SecaoDoFormulario id="faturamento" titulo="Faturamento e cobrança">
      <SubsecaoDoFormulario
        titulo="Calendário"
        descricao="Vale para os contratos dele que não têm outro."
        className="border-t-0 pt-0"
      >
        <CamposDoCalendario
          valor={form.calendarioFaturamento}
          mudar={calendarioFaturamento => mudar(atual => ({ ...atual, calendarioFaturamento }))}
        />
      </SubsecaoDoFormulario>
      <SubsecaoDoFormulario titulo="Cobrança">
        {veDinheiro && (
          <CamposDaCobranca
            valor={form.cobranca}
            mudar={cobranca => mudar(atual => ({ ...atual, cobranca }))}
            pagadores={clientes.filter(({ id }) => id !== guardado?.id)}
            equipe={equipe}
          />
        )}
        <LinhaDeMarcar
          checked={form.semCobrancaAutomatica}
          aoMudar={semCobrancaAutomatica => mudar(atual => ({ ...atual, semCobrancaAutomatica }))}
          detalhe="Os lembretes de vencimento e de atraso não vão para este cliente."
        >
          Fora da cobrança automática
        </LinhaDeMarcar>
      </SubsecaoDoFormulario>
    </SecaoDoFormulario>
  )
}
