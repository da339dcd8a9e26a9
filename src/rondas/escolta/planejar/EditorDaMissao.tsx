/*
 * Edits one escort mission in a window, new or existing, and saves it through a server action. The
 * form lives in a draft that the section components read and patch, next to the saved version it
 * is compared with. The list of followers' e-mails arrives later and is merged into both. On each
 * render the unsaved form is also checked against the company's records to list what still holds
 * the departure back; that list informs but does not stop a save.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useEffect, useEffectEvent, useState } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { oQueFaltaLer } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { acaoDeEscolta } from '../acaoDeEscolta'
import {
  dadosParaSalvarEscolta,
  errosDaEscolta,
  type FormularioDeEscolta,
  formularioDaEscolta,
  formularioVazioDeEscolta,
  juntarSaida,
  rascunhoParaConferir,
} from '../formularioDaEscolta'
import { ListaDePendencias } from '../ListaDePendencias'
import { DEPOIS_DA_SAIDA, SO_A_BAIXA_AINDA_MUDA } from '../oQueAindaMuda'
import { pendenciasDaMissao, pendenciasQueSeguram } from '../pendencias'
import type { Escolta } from '../tipos'
import { OS_CADASTROS, useCadastrosDaEscolta } from '../useCadastrosDaEscolta'
import { CaminhoDaMissao } from './CaminhoDaMissao'
import { ComoSeAcompanha } from './ComoSeAcompanha'
import { GuarnicaoNoFormulario } from './GuarnicaoNoFormulario'
import { QuemAcompanha } from './QuemAcompanha'

interface Props {
  /** Nula numa missão nova. */
  escolta: Escolta | null
  /**
   * Called with the id from the server's answer, and only after a successful save.
   */
  aoSalvar: (id: string) => void
  aoFechar: () => void
}

/**
 * Used when escolta is null. Being a constant outside the component, its empty array keeps the
 * same identity between renders, which spares the memoised list of people in GuarnicaoNoFormulario
 * a rebuild.
 */
const SEM_LIBERACOES = { liberacoes: [], guarnicaoReduzida: null }

/** A lista vem depois do formulário: os endereços são do cliente, e só quem edita a missão os vê. */
function useEmailsGuardados(escolta: Escolta | null, aoLer: (emails: string[]) => void): string {
  // Empty means no failure; QuemAcompanha shows any other text in place of the list.
  const [falha, setFalha] = useState('')
  const id = escolta?.id
  // Gives the effect the aoLer of the latest render without making it a dependency. The answer is
  // thus merged into the form as it is when it arrives, and a new callback on each render does not
  // trigger another read.
  const receber = useEffectEvent(aoLer)
  useEffect(() => {
    // A new mission has no id, so nothing is read and the failure text stays empty.
    if (!id) return
    // Set by the cleanup when the editor closes or the id changes. From then on the short-circuit
    // in both handlers drops a late answer or error, which would otherwise reach a form it no
    // longer belongs to.
    let saiu = false
    acaoDeEscolta<typeof import('../servidor/emails.acao')>({ acao: 'emails', escoltaId: id }).then(
      ({ emails }) => saiu || receber(emails),
      erro => saiu || setFalha(`Não consegui ler a lista: ${mensagemDeErro(erro, 'ler a lista')}`),
    )
    return () => {
      saiu = true
    }
  }, [id])
  return falha
}

export function EditorDaMissao({ escolta, aoSalvar, aoFechar }: Props) {
  // novoId is passed uncalled, as the initialiser, so the key stays the same for as long as the
  // editor is mounted. Saving a new mission again after a failure sends that same key.
  const [chave] = useState(novoId)
  const { data: clientes } = useCollection('clientes')
  // form is what is on screen and salvo is the version it started from. Both are needed on save:
  // an existing mission sends the two.
  const {
    form,
    mudar: setForm,
    salvo,
    alterado,
    recomecar,
  } = useRascunho(() => (escolta ? formularioDaEscolta(escolta) : formularioVazioDeEscolta()))
  // The patch version of setForm, for sections that change top-level fields. CaminhoDaMissao
  // receives setForm itself, because it changes nested places.
  const mudar = (mudanca: Partial<FormularioDeEscolta>) => setForm(antes => ({ ...antes, ...mudanca }))
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaEscolta(form))
  const { gravar, gravando } = useGravacao({
    frase: erro => `Não foi possível salvar: ${mensagemDeErro(erro, 'salvar a missão')}`,
  })
  // Runs when the read of the e-mails succeeds, which may be after the user has begun typing.
  const falhaDosEmails = useEmailsGuardados(escolta, emailsDoAcompanhamento => {
    // emailsCarregados travels with the list: it is what tells QuemAcompanha to show an editable
    // list, so an unread list is not mistaken for an empty one.
    const lidos = { emailsDoAcompanhamento, emailsCarregados: true }
    // The list goes into the saved version as well as the form, so that its arrival is not taken
    // for an edit by the user. The order matters: the form is set last, with its earlier changes.
    // If the notes were edited before the answer, salvo keeps the old notes and form the new ones,
    // both with the same e-mails.
    recomecar({ ...salvo, ...lidos })
    // Quem já mexeu em outra coisa não a perde.
    setForm({ ...form, ...lidos })
  })

  // Uses the departure day and hour now in the form, not the saved ones, so the records follow a
  // change of date before it is saved. A new mission passes an empty id.
  const cadastros = useCadastrosDaEscolta(escolta?.id ?? '', juntarSaida(form.saidaData, form.saidaHora))
  // Shared by the check below and by salvar, which needs it to turn the form into the data to
  // send.
  const veiculosPorId = mapaPorId(cadastros.frota)
  // Puts the unsaved form into the shape that the pending-items rules read, so the last section
  // follows each edit.
  const rascunho = rascunhoParaConferir(form, cadastros, veiculosPorId)
  // While the records are still being read the list is empty, which here means not known yet. The
  // section that prints it waits on the same leitura, so "Nada: a missão pode sair" does not
  // appear too early. Afterwards, the mission's releases are taken into account, or none for a new
  // mission.
  const faltas = oQueFaltaLer(cadastros.leitura)
    ? []
    : pendenciasQueSeguram(
        pendenciasDaMissao(rascunho, { ...cadastros, veiculos: cadastros.veiculosPara(rascunho.equipe) }),
        escolta ?? SEM_LIBERACOES,
      )
  // Every status other than planejada counts, encerrada included; a new mission does not. It only
  // shows the note above the crew and locks nothing by itself.
  const jaSaiu = !!escolta && escolta.status !== 'planejada'

  // Checks the form, sends it, then hands the id to the parent. Pending items are not consulted,
  // so an incomplete plan can be saved.
  async function salvar() {
    if (cobrarErros()) return
    // Declared outside the callback because gravar takes the success message as the callback's
    // return value; the id has to leave by another way.
    let id = ''
    const salvou = await gravar(async () => {
      // An existing mission sends its id and, as aoAbrir, the data as they were on opening, built
      // by the same function so that the two can be compared field by field. A new one sends only
      // the data and chave.
      const resposta = await acaoDeEscolta<typeof import('../servidor/salvar.acao')>({
        acao: 'salvar',
        dados: dadosParaSalvarEscolta(form, veiculosPorId),
        ...(escolta ? { id: escolta.id, aoAbrir: dadosParaSalvarEscolta(salvo, veiculosPorId) } : { chave }),
      })
      id = resposta.id
      return resposta.codigo ? `Missão ${resposta.codigo} salva.` : 'Missão salva.'
    })
    // After a failure id is still empty, so the parent must not be told.
    if (salvou) aoSalvar(id)
  }

  // Since mudar merges one level deep, each cargo field spreads form.carga first; without that,
  // typing the invoice would erase the description and the policy. The client's name is stored
  // along with the id and becomes empty if the id is not in the list.
  return (
    <FormularioEmJanela
      aoFechar={aoFechar}
      alterada={alterado}
      tipo={escolta ? 'Missão de escolta' : undefined}
      titulo={escolta?.codigo || 'Nova missão'}
      secoes={[
        { id: 'missao', titulo: 'Missão' },
        { id: 'caminho', titulo: 'Caminho' },
        { id: 'guarnicao', titulo: 'Guarnição' },
        { id: 'acompanhamento', titulo: 'Acompanhamento' },
        { id: 'faltas', titulo: 'O que falta', alerta: faltas.length > 0 },
      ]}
      principal={{ rotulo: 'Salvar missão', gravando, aoClicar: salvar }}
    >
      <SecaoDoFormulario id="missao" titulo="Missão">
        {escolta?.status === 'encerrada' && <NotaDoFormulario tom="atencao">{SO_A_BAIXA_AINDA_MUDA}</NotaDoFormulario>}
        <GradeDoFormulario>
          <CampoForm label="Cliente" required error={erros.clienteId} className={CAMPO_INTEIRO}>
            <Selecao
              value={form.clienteId}
              vazio="Escolha o cliente"
              semOpcoes={SEM_CADASTRO.cliente}
              opcoes={clientes}
              ordenar
              aoEscolher={clienteId =>
                mudar({ clienteId, clienteNome: clientes.find(({ id }) => id === clienteId)?.nome ?? '' })
              }
            />
          </CampoForm>
          <CampoForm label="O que vai ser escoltado" className={CAMPO_INTEIRO}>
            <CampoTexto
              maxLength={500}
              value={form.carga.descricao}
              aoMudar={descricao => mudar({ carga: { ...form.carga, descricao } })}
            />
          </CampoForm>
          <CampoForm label="Nota fiscal da carga">
            <CampoTexto
              maxLength={100}
              value={form.carga.nota}
              aoMudar={nota => mudar({ carga: { ...form.carga, nota } })}
            />
          </CampoForm>
          <CampoForm label="Apólice do seguro">
            <CampoTexto
              maxLength={100}
              value={form.carga.apolice}
              aoMudar={apolice => mudar({ carga: { ...form.carga, apolice } })}
            />
          </CampoForm>
          <CampoForm label="Dia da saída" error={erros.saidaData}>
            <CampoData value={form.saidaData} aoMudar={saidaData => mudar({ saidaData })} />
          </CampoForm>
          <CampoForm label="Hora da saída" error={erros.saidaHora}>
            <CampoHora value={form.saidaHora} aoMudar={saidaHora => mudar({ saidaHora })} />
          </CampoForm>
          <CampoForm label="Observações" className={CAMPO_INTEIRO}>
            <CaixaDeTexto
              rows={3}
              maxLength={2000}
              value={form.observacoes}
              aoMudar={observacoes => mudar({ observacoes })}
            />
          </CampoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>

      <SecaoDoFormulario id="caminho" titulo="Caminho">
        <CaminhoDaMissao form={form} mudar={setForm} />
      </SecaoDoFormulario>

      <SecaoDoFormulario id="guarnicao" titulo="Guarnição">
        {jaSaiu && <NotaDoFormulario tom="atencao">{DEPOIS_DA_SAIDA}</NotaDoFormulario>}
        <AguardarLeitura leitura={cadastros.leitura} oQue={OS_CADASTROS}>
          <GuarnicaoNoFormulario
            viaturas={form.viaturas}
            cadastros={cadastros}
            liberacoes={escolta?.liberacoes ?? SEM_LIBERACOES.liberacoes}
            erro={erros.viaturas}
            aoMudar={viaturas => mudar({ viaturas })}
          />
        </AguardarLeitura>
      </SecaoDoFormulario>

      <SecaoDoFormulario id="acompanhamento" titulo="Acompanhamento">
        <ComoSeAcompanha form={form} mudar={mudar} erroDaContraSenha={erros.contraSenha} />
        <QuemAcompanha
          emails={form.emailsDoAcompanhamento}
          carregados={form.emailsCarregados}
          falha={falhaDosEmails}
          aoMudar={emailsDoAcompanhamento => mudar({ emailsDoAcompanhamento })}
        />
      </SecaoDoFormulario>

      <SecaoDoFormulario id="faltas" titulo="O que falta para sair">
        <AguardarLeitura leitura={cadastros.leitura} oQue={OS_CADASTROS}>
          {faltas.length ? (
            <ListaDePendencias pendencias={faltas} />
          ) : (
            <NotaDoFormulario>Nada: a missão pode sair.</NotaDoFormulario>
          )}
        </AguardarLeitura>
      </SecaoDoFormulario>
    </FormularioEmJanela>
  )
}
