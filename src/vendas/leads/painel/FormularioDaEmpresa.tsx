/*
 * Creates a lead, or edits the company data of an existing one, with the same form. The draft
 * feeds a duplicate search over the leads and clients already read, and both draft and matches
 * feed the validation. Saving validates first, writes inside gravar and acompanhar, and calls
 * aoSalvar only after success. A CNPJ clash reported by the write itself goes back into the
 * matches on screen.
 */
import { useMemo, useState } from 'react'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import type { Dia } from '@/data/calendario/dias'
import { ehChaveDuplicada } from '@/data/chaves/duplicada'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { DoisBotoes } from '@/data/ui/janelas/DoisBotoes'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { type Duplicata, IndiceDeDuplicatas, nomeComparavel } from '../duplicatas'
import { criarLead, gravarDadosDaEmpresa } from '../salvarLead'
import type { LeiturasDoCrm } from '../useLeads'
import { AvisoDeDuplicidade } from './AvisoDeDuplicidade'
import { CamposDaEmpresa } from './CamposDaEmpresa'
import { type AcaoEmEdicao, errosDoLead, formularioDoLead, separarDuplicatas } from './formularioDoLead'
import type { Acompanhar } from './PainelDoLead'
import { EditorDeProximaAcao } from './ProximaAcao'

interface Props {
  /** Nulo para um lead novo. */
  lead: Oportunidade | null
  crm: Pick<LeiturasDoCrm, 'abertas' | 'fechadas' | 'clientes' | 'erroDosClientes' | 'usuarios'>
  hoje: Dia
  aoAbrir: (leadId: string) => void
  acompanhar: Acompanhar
  /**
   * Receives the id of the lead that was written, which for a new lead is known only after its
   * creation.
   */
  aoSalvar: (leadId: string) => void
  aoCancelar: () => void
}

export function FormularioDaEmpresa({ lead, crm, hoje, aoAbrir, acompanhar, aoSalvar, aoCancelar }: Props) {
  const { uid, ator } = useAuth()
  const por = ator?.nome ?? ''
  // O lead continua a mudar ao vivo; o que se compara é o que a pessoa tinha à vista.
  const [aberto] = useState(lead)
  const { form, mudar, salvo } = useRascunho(() => formularioDoLead(lead, { nome: por, uid: uid ?? '' }))
  const [acao, setAcao] = useState<AcaoEmEdicao>({})
  // The company name the person agreed to save despite similar ones. The agreement holds for that
  // name and not for the form: once the typed name no longer compares equal to it, nomeJaAceito
  // turns false again.
  const [nomeAceito, setNomeAceito] = useState('')
  const [erro, setErro] = useState('')
  // Holder of the CNPJ as named by a failed write. It stays apart from the index because the index
  // knows just the leads and clients that were read.
  const [dono, setDono] = useState<Duplicata | null>(null)
  const { gravar, gravando } = useGravacao({
    mostrarErro: setErro,
    // Besides wording the failure, this records who already holds the CNPJ, so the duplicate
    // notice can offer that lead for opening.
    frase(falha, oQueSeFazia) {
      // Um lead fechado, ou que um colega acabou de criar, pode não estar entre os que a tela leu.
      if (ehChaveDuplicada(falha))
        setDono({ tipo: 'lead', id: falha.existenteId, nome: falha.existenteNome, motivo: 'cnpj' })
      return mensagemDeErro(falha, oQueSeFazia)
    },
  })

  const { abertas, fechadas, clientes, erroDosClientes, usuarios } = crm
  // The index is rebuilt only when one of the lists changes. The search below runs on each render,
  // so the matches follow the name and CNPJ as they are typed.
  const indice = useMemo(
    () => new IndiceDeDuplicatas([...abertas, ...fechadas], clientes),
    [abertas, fechadas, clientes],
  )
  const achadas = separarDuplicatas(indice.procurar({ id: lead?.id, nome: form.nome, cnpj: form.cnpj }))
  // A match found in the lists wins over the one named by a failed write, which fills in only when
  // the search finds no lead with the same document.
  const duplicatas = { ...achadas, leadComMesmoDoc: achadas.leadComMesmoDoc ?? dono ?? undefined }
  // The accepted name is a parameter because gravarLead has to validate with a name that state
  // doesn't hold yet. For a new lead salvo goes in as null, as there is no stored version to
  // compare with.
  const conferir = (aceito = nomeAceito) =>
    errosDoLead({ form, salvo: lead && salvo, acao, hoje, duplicatas, nomeAceito: aceito })
  const { erros, cobrarErros } = useErrosDoFormulario(conferir)

  // With forcar, the name typed now is accepted as it stands, similar companies or not; the other
  // checks still apply.
  async function gravarLead(forcar = false) {
    if (forcar) setNomeAceito(form.nome)
    // The forced name is passed by hand, since setNomeAceito takes effect only on the next render
    // and nomeAceito still has the old value here. Any error ends the save before the write
    // starts.
    if (primeiroErro(conferir(forcar ? form.nome : nomeAceito))) return void cobrarErros()
    // Declared outside the callback because creation sets it in there and aoSalvar needs it
    // afterwards. An existing lead keeps the id it was opened with.
    let id = aberto?.id ?? ''
    const gravou = await acompanhar(
      gravar(
        async () => {
          // The write gets the snapshot taken at opening, while the button and messages follow the
          // live lead.
          if (aberto) {
            await gravarDadosDaEmpresa(aberto, form)
            return 'Dados da empresa gravados.'
          }
          id = (await criarLead(form, acao, por)).id
          return 'Lead criado.'
        },
        lead ? 'gravar o lead' : 'criar o lead',
      ),
    )
    // After a failure the form stays open with the draft intact, so the person can try again.
    if (gravou) aoSalvar(id)
  }

  return (
    <div className="flex flex-col gap-6">
      {erroDosClientes && <Aviso>{mensagemDeErro(erroDosClientes, 'conferir se esta empresa já é cliente')}</Aviso>}
      <AvisoDeDuplicidade
        {...duplicatas}
        nomeJaAceito={nomeComparavel(form.nome) === nomeComparavel(nomeAceito)}
        novo={!lead}
        aoAbrir={aoAbrir}
        aoGravarMesmoAssim={() => void gravarLead(true)}
      />
      <CamposDaEmpresa
        form={form}
        mudar={mudanca => {
          // The holder belonged to the previous number; kept, it would go on being reported as a
          // duplicate of the new one. Changes to other fields leave it in place.
          if ('cnpj' in mudanca) setDono(null)
          mudar(atual => ({ ...atual, ...mudanca }))
        }}
        erros={erros}
        vendedores={usuarios}
        novo={!lead}
      />
      {!lead && (
        <SecaoDoFormulario id="acao" titulo="Próxima ação" descricao="Em branco, o lead aparece entre os sem ação.">
          <EditorDeProximaAcao valor={acao} aoMudar={setAcao} hoje={hoje} />
        </SecaoDoFormulario>
      )}
      <div className="sticky -bottom-4 z-1 -mx-4 -mb-4 flex flex-wrap items-center justify-end gap-2 border-t border-slate-200 bg-white px-4 py-3 sm:-mx-5 sm:px-5">
        {erro && <ErroComTentar mensagem={erro} className="w-full" />}
        <DoisBotoes
          gravando={gravando}
          rotulo={lead ? 'Gravar os dados' : 'Criar lead'}
          fazendo="Gravando…"
          aoCancelar={aoCancelar}
          aoClicar={gravarLead}
        />
      </div>
    </div>
  )
}
