/*
 * Draws the fields of a lead: company, contacts, deal and current supplier. It keeps no copy of
 * the values: each field shows what is in the form it receives and sends back only the part that
 * changed. A new lead shows its main contact openly, while an existing one gets the full contact
 * editor. Options already saved on the lead but absent from the current lists are kept on screen,
 * so that opening the form does not lose them.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { type ComponentProps, useId } from 'react'
import type { ContatoDaOportunidade } from '@/cadastro/clientes/lead/tipos'
import { UFS } from '@/data/endereco/ufs'
import { soDigitos } from '@/data/texto/basico'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import type { Vendedor } from '../useLeads'
import { contatoPrincipal } from './contatos'
import { CamposDoContato, EditorDeContatos } from './EditorDeContatos'
import type { CampoDoLead, FormularioDoLead } from './formularioDoLead'
import { ESCALAS, ORIGENS, SEGMENTOS, SERVICOS } from './opcoes'

/**
 * The remaining props come straight from the text field, so the two cannot drift apart.
 */
interface PropsDoSugerido extends Pick<ComponentProps<typeof CampoTexto>, 'value' | 'aoMudar' | 'maxLength'> {
  label: string
  /**
   * Also used as React keys, so the texts must not repeat.
   */
  sugestoes: readonly string[]
}

/**
 * The suggestions only help with typing: a datalist does not restrict the field, and any other
 * text is accepted. The limit of 80 characters comes before the spread, so a caller can pass
 * another.
 */
function CampoSugerido({ label, sugestoes, ...campo }: PropsDoSugerido) {
  // Ties the input to its own list. The field is used several times on the same page, and a fixed
  // id would make them share suggestions.
  const lista = useId()
  return (
    <>
      <CampoForm label={label}>
        <CampoTexto list={lista} maxLength={80} {...campo} />
      </CampoForm>
      <datalist id={lista}>
        {sugestoes.map(texto => (
          <option key={texto} value={texto} />
        ))}
      </datalist>
    </>
  )
}

interface Props {
  form: FormularioDoLead
  /**
   * Takes only the fields that changed, so whoever holds the form has to merge them into the rest
   * and not replace it.
   */
  mudar: (mudanca: Partial<FormularioDoLead>) => void
  /**
   * Each message appears at its own field. For the name and the document, the field's own error
   * comes before the one about a duplicate.
   */
  erros: ErrosPorCampo<CampoDoLead>
  vendedores: readonly Vendedor[]
  /**
   * Chooses how the contacts are shown and the title of their section. The other fields are the
   * same for new and existing leads.
   */
  novo: boolean
}

/** O contato principal às claras, como quem acabou de atender o telefone o tem; os outros, atrás de um botão. */
function ContatosDoLeadNovo({ form, mudar }: Pick<Props, 'form' | 'mudar'>) {
  const principal = contatoPrincipal(form.contatos)
  // Compared by identity, so it relies on the main contact being the very object that is in the
  // list. A copy would show up twice.
  const outros = form.contatos.filter(contato => contato !== principal)
  // The order of the spreads matters. The defaults serve only the first change, when there is no
  // contact yet: typing a name then creates one with a new id, marked as main. From the next
  // change on, the existing contact overrides them and keeps its id, and the edited field wins
  // over both. The main contact is always put back first, with the others after it untouched.
  const trocar = (mudanca: Partial<ContatoDaOportunidade>) =>
    mudar({ contatos: [{ id: novoId(), nome: '', principal: true, ...principal, ...mudanca }, ...outros] })
  return (
    <>
      <CamposDoContato contato={principal ?? { id: '', nome: '' }} mudar={trocar} />
      {principal && (
        <EditorDeContatos extras contatos={outros} aoMudar={novos => mudar({ contatos: [principal, ...novos] })} />
      )}
    </>
  )
}

/**
 * The number fields hold text and pass through soDigitos at each change, so "12a" stays as "12"
 * and an emptied field stays empty instead of turning into 0. For the chance of closing that
 * matters, as blank means using the stage's own.
 */
export function CamposDaEmpresa({ form, mudar, erros, vendedores, novo }: Props) {
  // The lead has a person in charge who is not among the sellers received. That name becomes an
  // extra option in the selection. Without it, the field would hold a value that matches no
  // option, and the name would not be seen.
  const outroVendedor = form.responsavel && !vendedores.some(({ id }) => id === form.responsavelUid)
  // The fixed services come first and in their order, followed by those found only on this lead,
  // without repeats. One of the latter can be unticked, and then it leaves the list, since nothing
  // but the form was keeping it there.
  const servicos = [...new Set([...SERVICOS, ...form.servicos])]
  return (
    <div className="flex flex-col gap-6">
      <SecaoDoFormulario id="empresa" titulo="Empresa">
        <GradeDoFormulario>
          <CampoForm label="Nome da empresa" required error={erros.nome || erros.mesmoNome}>
            <CampoTexto value={form.nome} maxLength={160} aoMudar={nome => mudar({ nome })} />
          </CampoForm>
          <CampoForm label="CNPJ ou CPF" error={erros.cnpj || erros.mesmoCnpj}>
            <CampoTexto value={form.cnpj} maxLength={24} aoMudar={cnpj => mudar({ cnpj })} />
          </CampoForm>
          <CampoSugerido
            label="Segmento"
            sugestoes={SEGMENTOS}
            value={form.segmento}
            aoMudar={segmento => mudar({ segmento })}
          />
          <CampoSugerido label="Origem" sugestoes={ORIGENS} value={form.origem} aoMudar={origem => mudar({ origem })} />
          <CampoForm label="Cidade">
            <CampoTexto value={form.cidade} maxLength={80} aoMudar={cidade => mudar({ cidade })} />
          </CampoForm>
          <CampoForm label="UF">
            <Selecao value={form.uf} vazio="—" opcoes={UFS} aoEscolher={uf => mudar({ uf })} />
          </CampoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>

      <SecaoDoFormulario id="contatos" titulo={novo ? 'Contato principal' : 'Contatos'}>
        {novo ? (
          <ContatosDoLeadNovo form={form} mudar={mudar} />
        ) : (
          <EditorDeContatos contatos={form.contatos} aoMudar={contatos => mudar({ contatos })} />
        )}
      </SecaoDoFormulario>

      <SecaoDoFormulario id="negocio" titulo="Negócio">
        <GrupoForm label="O que a empresa procura">
          <div className="grid gap-x-4 sm:grid-cols-2">
            {servicos.map(servico => (
              <LinhaDeMarcar
                key={servico}
                checked={form.servicos.includes(servico)}
                aoMudar={marcado =>
                  mudar({
                    servicos: marcado ? [...form.servicos, servico] : form.servicos.filter(um => um !== servico),
                  })
                }
              >
                {servico}
              </LinhaDeMarcar>
            ))}
          </div>
        </GrupoForm>
        <GradeDoFormulario>
          <CampoForm label="Quantos postos">
            <CampoTexto
              inputMode="numeric"
              maxLength={4}
              value={form.postos}
              aoMudar={postos => mudar({ postos: soDigitos(postos) })}
            />
          </CampoForm>
          <CampoSugerido label="Escala" sugestoes={ESCALAS} value={form.escala} aoMudar={escala => mudar({ escala })} />
          <CampoForm label="Valor estimado por mês">
            <CampoDinheiro valueCents={form.valorEstimado} aoMudar={valorEstimado => mudar({ valorEstimado })} />
          </CampoForm>
          <CampoForm label="Previsão de fechamento">
            <CampoData value={form.previsao} aoMudar={previsao => mudar({ previsao })} />
          </CampoForm>
          <CampoForm label="Chance de fechar (%)" hint="Em branco, vale a da etapa." error={erros.probabilidade}>
            <CampoTexto
              inputMode="numeric"
              maxLength={3}
              value={form.probabilidade}
              aoMudar={probabilidade => mudar({ probabilidade: soDigitos(probabilidade) })}
            />
          </CampoForm>
          <CampoForm label="Responsável">
            <Selecao
              value={outroVendedor ? 'outro' : form.responsavelUid}
              vazio="Ninguém"
              opcoes={[...vendedores, ...(outroVendedor ? [{ id: 'outro', nome: form.responsavel }] : [])]}
              aoEscolher={escolhido => {
                // This value stands for the person already on the lead and is not the id of a
                // seller. Going on would find nobody and erase both the name and the uid.
                if (escolhido === 'outro') return
                // Finds nobody when the empty option is picked, and that is how a lead goes back
                // to having no one in charge.
                const vendedor = vendedores.find(({ id }) => id === escolhido)
                // Name and uid change together. If only one did, the lead would show one person
                // and belong to another.
                mudar({ responsavel: vendedor?.nome ?? '', responsavelUid: vendedor?.id ?? '' })
              }}
            />
          </CampoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>

      <SecaoDoFormulario id="concorrente" titulo="Quem atende hoje">
        <GradeDoFormulario>
          <CampoForm label="Fornecedor atual">
            <CampoTexto value={form.fornecedor} maxLength={120} aoMudar={fornecedor => mudar({ fornecedor })} />
          </CampoForm>
          <CampoForm label="Fim do contrato atual" hint="O sistema avisa quando estiver perto.">
            <CampoData value={form.vencimento} aoMudar={vencimento => mudar({ vencimento })} />
          </CampoForm>
          <CampoForm label="Quanto paga por mês">
            <CampoDinheiro valueCents={form.valorAtual} aoMudar={valorAtual => mudar({ valorAtual })} />
          </CampoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>
    </div>
  )
}
