/*
 * Drawer for one lead, read by its id, or for the form of a new one when the id is LEAD_NOVO.
 * PainelDoLead chooses what to draw from the state of the read and counts the writes in progress,
 * while LeadAberto lays out an existing lead. Stage changes and activities travel as a whole
 * changed lead through gravarMudancaDoLead, which feeds that count. A loss takes a separate path,
 * through a dialog that asks for the reason.
 */
import { Pencil } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { ETAPAS_DO_FUNIL, type EtapaDoFunil, type Oportunidade } from '@/cadastro/clientes/lead/tipos'
import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useDiaVerdadeiro } from '@/data/calendario/useHoje'
import { porQueNaoAparece } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { avisoDoConcorrente } from '../agenda'
import { diasParado, moverLead } from '../etapas'
import { probabilidadeDoLead } from '../numeros'
import { gravarLeadMudado, registrarPerda } from '../salvarLead'
import type { LeiturasDoCrm } from '../useLeads'
import { ContatoEmDestaque } from './ContatoEmDestaque'
import { contatoPrincipal, contatosDoLead } from './contatos'
import { FormularioDaEmpresa } from './FormularioDaEmpresa'
import { ListaDaLinhaDoTempo, RegistrarAtividade } from './LinhaDoTempo'
import { PropostaDoLead } from './PropostaDoLead'
import { ProximaAcaoDoLead } from './ProximaAcao'
import { RegistrarPerda } from './RegistrarPerda'

/** No lugar do id, para cadastrar um. */
export const LEAD_NOVO = 'novo'

interface Props {
  id: string
  crm: LeiturasDoCrm
  aoAbrir: (leadId: string, opcoes?: { replace: boolean }) => void
  aoFechar: () => void
}

/** Diz à gaveta que há o que esperar: sem rede, quem a fecha saberia que nada foi salvo, e escreveria de novo. */
export type Acompanhar = (gravacao: Promise<boolean>) => Promise<boolean>

/**
 * The heading row has a minimum height, so it keeps its space when the actions slot is empty, as
 * happens while the company form is open.
 */
const Bloco = ({ titulo, acoes, children }: { titulo: string; acoes?: ReactNode; children: ReactNode }) => (
  <section className="border-t border-slate-200 pt-5">
    <div className="mb-3 flex min-h-8 items-center justify-between gap-3">
      <h4 className="text-sm font-semibold text-slate-900">{titulo}</h4>
      {acoes}
    </div>
    {children}
  </section>
)

export function PainelDoLead({ id, crm, aoAbrir, aoFechar }: Props) {
  const novo = id === LEAD_NOVO
  const hoje = useDiaVerdadeiro()
  // Pelo id, e não da lista: um link leva também a um lead fechado, que a tela pode não ter lido.
  const { data: lead, carregando, erro, semCopia } = useDoc('oportunidades', novo ? null : id)
  // A count and not a flag, because writes can overlap: with two started and one finished it
  // stands at 1, and the drawer still shows that it is saving.
  const [gravacoes, setGravacoes] = useState(0)
  // Wraps a write that has already started and passes its answer on unchanged, so callers can
  // still act on success or failure.
  const acompanhar: Acompanhar = async gravacao => {
    // The updater form matters here: the subtraction runs after an await, when the count seen by
    // this closure may be out of date.
    setGravacoes(quantas => quantas + 1)
    // The promise is expected to answer false on failure instead of rejecting. A rejection would
    // skip the subtraction and leave the drawer saving for good.
    const gravou = await gravacao
    setGravacoes(quantas => quantas - 1)
    return gravou
  }
  // The order of the cases matters. A lead already in hand is tested before loading and error, so
  // neither of them takes it off the screen, and the absence is explained only when there is no
  // lead, no loading and no error. The key on LeadAberto remounts it for another id, so an open
  // form, a loss dialog or a half-written activity doesn't pass from one lead to the next.
  return (
    <Gaveta
      aberto
      salvando={gravacoes > 0}
      largura="max-w-[42rem]"
      titulo={novo ? 'Novo lead' : (lead?.nome ?? 'Lead')}
      subtitulo={lead && [lead.segmento, [lead.cidade, lead.uf].filter(Boolean).join('/')].filter(Boolean).join(' · ')}
      aoFechar={aoFechar}
    >
      {novo ? (
        <FormularioDaEmpresa
          lead={null}
          crm={crm}
          hoje={hoje}
          aoAbrir={aoAbrir}
          acompanhar={acompanhar}
          aoSalvar={criado => aoAbrir(criado, { replace: true })}
          aoCancelar={aoFechar}
        />
      ) : lead ? (
        <LeadAberto key={id} lead={lead} crm={crm} hoje={hoje} aoAbrir={aoAbrir} acompanhar={acompanhar} />
      ) : carregando ? (
        <Esqueleto linhas={8} altura="h-9" />
      ) : erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'abrir o lead')} />
      ) : (
        <Aviso>{porQueNaoAparece({ semCopia }, 'este lead')}</Aviso>
      )}
    </Gaveta>
  )
}

interface PropsDoLeadAberto extends Pick<Props, 'crm' | 'aoAbrir'> {
  hoje: Dia
  lead: Oportunidade
  acompanhar: Acompanhar
}

function LeadAberto({ lead, crm, hoje, aoAbrir, acompanhar }: PropsDoLeadAberto) {
  const { ator } = useAuth()
  const por = ator?.nome ?? ''
  // Without this permission the stage selector is disabled and the edit button and activity form
  // are left out. The next-action block still appears and receives the flag.
  const edita = !!ator && atorPode(ator, 'editar')
  // While true the loss dialog is open; the lead keeps its stage until the loss is confirmed
  // there.
  const [perdendo, setPerdendo] = useState(false)
  const [editando, setEditando] = useState(false)
  const { gravar, gravando } = useGravacao()

  // Common path for changes that produce a whole new lead. gravar turns the write into a yes or
  // no, acompanhar counts it while it lasts, and the answer goes back to the caller, which is how
  // RegistrarAtividade knows whether to clear its fields. dizer is what the write returns on
  // success, and callers may leave it out.
  const gravarMudancaDoLead = (mudado: Oportunidade, oQueSeFazia: string, dizer = '') =>
    acompanhar(
      gravar(async () => {
        // Takes the lead as it is on screen and then the changed one. mudado has to be built from
        // that same lead for the pair to match.
        await gravarLeadMudado(lead, mudado)
        return dizer
      }, oQueSeFazia),
    )

  // The selector shows lead.etapa and not the choice just made, so it moves only when the lead
  // itself changes.
  async function mudarEtapaDoPainel(etapa: EtapaDoFunil) {
    // Picking the current stage again ends here, with no write and no new history.
    if (etapa === lead.etapa) return
    // A loss needs a reason, so this opens the dialog and writes nothing yet. Closing it without
    // confirming leaves the lead as it was.
    if (etapa === 'Perdeu') return setPerdendo(true)
    const movido = moverLead(lead, etapa, agoraEmISO(), hoje, { por })
    // moverLead may return nothing, and then there is no change to write.
    if (!movido) return
    const { sugestao } = movido
    // The message mentions the suggestion only when it became the lead's next action. The
    // comparison is by reference, so an action kept from before doesn't count even if its text is
    // the same, and the sentence then stops at the stage.
    const entrou = sugestao && movido.lead.proximaAcao === sugestao
    const frase = entrou ? `Em ${etapa}. Próxima ação: ${sugestao.texto}.` : `Em ${etapa}.`
    await gravarMudancaDoLead(movido.lead, 'mudar a etapa', frase)
  }

  // May be empty, and then no notice appears. A won lead hides it too; a lost one still shows it.
  const concorrente = avisoDoConcorrente(lead, hoje)
  // Shared by the next-action block and the activity form, so both start from the same lead and
  // write through the same path.
  const daAtividade = { lead, por, hoje, aoGravar: gravarMudancaDoLead }
  // The next-action block exists only while the lead is neither won nor lost. In the company block
  // the form takes the place of the summary, and saving and cancelling both lead back to it.
  return (
    <div className="flex flex-col gap-5">
      <ContatoEmDestaque contato={contatoPrincipal(contatosDoLead(lead))} />
      <div className="flex flex-wrap items-end gap-3">
        <CampoForm
          label="Etapa"
          className="w-full sm:w-56"
          hint={`Há ${pluralizar(diasParado(lead, hoje), 'dia', 'dias')} nesta etapa.`}
        >
          <Selecao
            value={lead.etapa}
            disabled={gravando || !edita}
            opcoes={ETAPAS_DO_FUNIL}
            buscar={false}
            aoEscolher={etapa => void mudarEtapaDoPainel(etapa)}
          />
        </CampoForm>
      </div>
      {lead.etapa === 'Perdeu' && lead.motivoPerda && (
        <Aviso gravidade="info">
          Perdido: {[lead.motivoPerda, lead.motivoPerdaDetalhe].filter(Boolean).join(' — ')}
        </Aviso>
      )}
      {concorrente && lead.etapa !== 'Ganhou' && (
        <Aviso gravidade={concorrente.tom === 'neutro' ? 'info' : 'atencao'}>{concorrente.longo}.</Aviso>
      )}
      {lead.etapa !== 'Ganhou' && lead.etapa !== 'Perdeu' && (
        <Bloco titulo="Próxima ação">
          <ProximaAcaoDoLead {...daAtividade} edita={edita} />
        </Bloco>
      )}
      <Bloco
        titulo="Dados da empresa"
        acoes={
          edita &&
          !editando && (
            <Botao variante="escritorio" icone={<Pencil aria-hidden size={14} />} onClick={() => setEditando(true)}>
              Editar
            </Botao>
          )
        }
      >
        {editando ? (
          <FormularioDaEmpresa
            lead={lead}
            crm={crm}
            hoje={hoje}
            aoAbrir={aoAbrir}
            acompanhar={acompanhar}
            aoSalvar={() => setEditando(false)}
            aoCancelar={() => setEditando(false)}
          />
        ) : (
          <ResumoDaEmpresa lead={lead} crm={crm} />
        )}
      </Bloco>
      <Bloco titulo="Proposta, cliente e contrato">
        <PropostaDoLead lead={lead} />
      </Bloco>
      <Bloco titulo="Histórico">
        <div className="flex flex-col gap-6">
          {edita && <RegistrarAtividade {...daAtividade} />}
          <ListaDaLinhaDoTempo lead={lead} hoje={hoje} />
        </div>
      </Bloco>
      {perdendo && (
        <RegistrarPerda
          lead={lead}
          aoConfirmar={(motivo, detalhe) => registrarPerda(lead, { motivo, detalhe, por, hoje })}
          aoFechar={() => setPerdendo(false)}
        />
      )}
    </div>
  )
}

/**
 * Read-only view of the company data, shown while the form is closed. It needs just cfg from the
 * readings, for the chance of closing.
 */
function ResumoDaEmpresa({ lead, crm }: { lead: Oportunidade; crm: Pick<LeiturasDoCrm, 'cfg'> }) {
  const { valorEstimadoCentavos, valorAtualContratoCentavos, postosEstimados } = lead
  // Labels and values in display order, which Object.entries preserves for text keys like these.
  // Joined values filter out missing parts first, so 2 posts with a "12x36" shift give "2 · 12x36"
  // and a missing shift leaves no stray dot. Contacts without a name are skipped: Ana with the
  // role Síndica and Rui with none give "Ana (Síndica), Rui".
  const dados = {
    'Valor estimado': valorEstimadoCentavos && `${formatarCentavos(valorEstimadoCentavos)}/mês`,
    'Previsão de fechamento': diaBr(lead.previsaoFechamento),
    'Chance de fechar': `${probabilidadeDoLead(lead, crm.cfg)}%`,
    'O que procura': lead.servicos?.join(', '),
    Postos: [postosEstimados, lead.escalaDesejada].filter(Boolean).join(' · '),
    Responsável: lead.responsavel,
    'Fornecedor atual': [
      lead.fornecedorAtual,
      valorAtualContratoCentavos && `${formatarCentavos(valorAtualContratoCentavos)}/mês`,
    ]
      .filter(Boolean)
      .join(' · '),
    'CNPJ ou CPF': lead.cnpj,
    Origem: lead.origem,
    Contatos: (lead.contatos ?? [])
      .flatMap(({ nome, cargo }) => (nome ? [cargo ? `${nome} (${cargo})` : nome] : []))
      .join(', '),
  }
  // A value that is undefined or empty text loses its whole row, label included. The chance of
  // closing is text with a percent sign, so its row stays even at "0%".
  return (
    <dl className="grid grid-cols-2 gap-x-6 gap-y-2.5 text-sm">
      {Object.entries(dados).map(
        ([rotulo, valor]) =>
          valor && (
            <div key={rotulo} className="min-w-0">
              <dt className="text-xs text-slate-600">{rotulo}</dt>
              <dd className="break-words text-slate-900 tabular-nums">{valor}</dd>
            </div>
          ),
      )}
    </dl>
  )
}
