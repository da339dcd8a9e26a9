/*
 * Shows the window where a patrol round is created or edited, and saves it. The whole form is one
 * draft: the sections receive pieces of it and hand back partial changes, which are merged into
 * the draft, and nothing is written until the save button is pressed. Lists of people, posts and
 * clients fill the selectors and also supply the names and the post's client that the form helpers
 * ask for. The round's type decides which schedule fields appear. Saving checks for errors first,
 * then writes, then warns about what is still lacking, and closes.
 */
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { estaAtiva } from '@/cadastro/situacaoDaPessoa'
import { ehFreelancer } from '@/cadastro/vinculo'
import { EscolhaDosDias } from '@/campo/checklists/modelos/EscolhaDosDias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { motivoDaRecusa } from '@/data/gravacao/mudancasDaEdicao'
import { useCollection } from '@/data/leituras/ganchos'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { SeletorDePessoas } from '@/data/ui/pessoas/SeletorDePessoas'
import { usePostosVisiveis } from '@/escalas/usePostosVisiveis'
import type { Ronda } from '../tipos'
import {
  type DadosDoCadastro,
  errosDaRonda,
  type FormularioDaRonda,
  faltasDaRonda,
  formularioDaRonda,
  noutroPosto,
} from './formularioDaRonda'
import { HorariosDasVoltas } from './HorariosDasVoltas'
import { InicioEAvisos } from './InicioEAvisos'
import { JanelasDaBase } from './JanelasDaBase'
import { PontosDaRonda } from './PontosDaRonda'
import { ehPontoBase } from './rondaProgramacao'
import { salvarRonda } from './salvarRonda'

const TIPOS = [
  { valor: 'percurso', titulo: 'Percurso', ajuda: 'Passar por uma sequência de pontos, em horários marcados.' },
  { valor: 'permanencia', titulo: 'Ponto base', ajuda: 'Ficar num ponto, ou num de vários, durante um horário.' },
] as const

/**
 * The post is looked at first, so a round with both a post and a responsible guard gets the post's
 * sentence. The guard only decides the text when there is no post, and with neither one the text
 * warns that no phone will show the round.
 */
function quemFazSemEscolha({ postoId, funcionarioId }: FormularioDaRonda): string {
  if (postoId) return 'Ninguém escolhido: faz quem estiver no posto.'
  return funcionarioId
    ? 'Ninguém escolhido: faz só o vigilante responsável.'
    : 'Ninguém escolhido, e sem posto: nenhum celular mostra esta ronda.'
}

interface Props {
  /** Nula numa ronda nova. */
  ronda: Ronda | null
  aoFechar: () => void
}

export function EditorDaRonda({ ronda, aoFechar }: Props) {
  const notify = useToast()
  const { data: pessoas } = useQuadroDaEquipe()
  const { data: postos } = usePostosVisiveis()
  const { data: clientes } = useCollection('clientes')
  // A new round goes through the same conversion as a saved one, starting from an empty object, so
  // the rest of the editor needs no separate path for it. The converter runs inside a function
  // handed to the draft hook, which also gives back salvo, needed later when saving.
  const { form, mudar: setForm, salvo, alterado } = useRascunho(() => formularioDaRonda(ronda ?? {}))
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaRonda(form))
  // A refusal with a known reason shows that reason; the general sentence is used only when
  // motivoDaRecusa returns null or undefined.
  const { gravar, gravando } = useGravacao({ frase: erro => motivoDaRecusa(erro) ?? 'Erro ao salvar a ronda.' })
  // Merges into the latest draft rather than the one from this render, so two changes made in a
  // row both survive. Fields left out of mudanca keep their values.
  const mudar = (mudanca: Partial<typeof form>) => setForm(antes => ({ ...antes, ...mudanca }))

  // Worked out from the draft and not from the saved round, so switching the type swaps the
  // schedule fields right away. The switch itself changes only tipo: hours or windows already
  // filled in stay in the draft while their fields are hidden.
  const ehBase = ehPontoBase(form)
  const porId = mapaPorId(pessoas)
  const posto = postos.find(({ id }) => id === form.postoId)
  // Lookups for helpers that know only ids. They are used both when the post changes in the form
  // and when the round is saved, so the two steps resolve clients and names from the same lists.
  const cadastro: DadosDoCadastro = {
    clienteDoPosto: id => postos.find(outro => outro.id === id)?.clienteId ?? null,
    // The name in the staff list comes first. If it is lacking there, the round's own stored name
    // is used, but only for the responsible guard it was saved with; another unknown id gives
    // null.
    nomeDaPessoa: id => porId.get(id)?.nome ?? (id === ronda?.funcionarioId ? ronda.funcionarioNome : null),
  }
  // Only active people can be newly picked. Those already in form.guardas are shown from the draft
  // itself, so someone who has since become inactive still appears among the chosen.
  const escolhiveis = pessoas.filter(estaAtiva).map(({ id, nome }) => ({ uid: id, nome: nome ?? '' }))

  async function salvar() {
    // A true result means there are errors to show, so nothing is sent and the window stays open.
    if (cobrarErros()) return
    // salvarRonda gets the edited form together with salvo. A falsy result from gravar stops here,
    // before the window closes, so the draft is still there for another try.
    if (!(await gravar(() => salvarRonda({ id: ronda?.id ?? null, form, aoAbrir: salvo, cadastro })))) return
    // Unlike the errors above, these gaps don't prevent saving: the round is already written when
    // they are announced, one notice for each.
    for (const falta of faltasDaRonda(form)) notify(falta, 'error')
    aoFechar()
  }

  // Choosing another post goes through noutroPosto instead of setting postoId alone, because that
  // helper decides the whole set of fields to change. In the list of allowed guards, a person who
  // was already chosen keeps the same entry, including the stored prestador; only someone just
  // added gets a new entry, with prestador read from the staff list.
  return (
    <FormularioEmJanela
      aoFechar={aoFechar}
      alterada={alterado}
      tipo={ronda ? 'Ronda' : undefined}
      titulo={ronda?.nome ?? 'Nova ronda'}
      secoes={[
        { id: 'ronda', titulo: 'Ronda' },
        { id: 'pontos', titulo: 'Pontos' },
        { id: 'horarios', titulo: 'Horários' },
        { id: 'avisos', titulo: 'Início e avisos' },
      ]}
      principal={{ rotulo: 'Salvar ronda', gravando, aoClicar: salvar }}
    >
      <SecaoDoFormulario id="ronda" titulo="Ronda">
        <CartoesDeOpcao rotulo="Tipo" valor={form.tipo} opcoes={TIPOS} aoMudar={tipo => mudar({ tipo })} />
        <GradeDoFormulario>
          <CampoForm label="Nome" required error={erros.nome}>
            <CampoTexto maxLength={120} value={form.nome} aoMudar={nome => mudar({ nome })} />
          </CampoForm>
          <CampoForm label="Situação">
            <Selecao
              value={form.status}
              opcoes={{ Ativo: 'Ativa', Inativo: 'Inativa' }}
              aoEscolher={status => mudar({ status })}
            />
          </CampoForm>
          <CampoForm label="Posto">
            <Selecao
              value={form.postoId}
              vazio="Sem posto"
              opcoes={postos}
              ordenar
              aoEscolher={postoId => mudar(noutroPosto(form, postoId, cadastro))}
            />
          </CampoForm>
          <CampoForm label="Cliente" hint="Sem escolha, o do posto.">
            <Selecao
              value={form.clienteId}
              vazio="O do posto"
              opcoes={clientes}
              ordenar
              aoEscolher={clienteId => mudar({ clienteId })}
            />
          </CampoForm>
          <CampoForm label="Vigilante responsável">
            <Selecao
              value={form.funcionarioId}
              vazio="Ninguém em especial"
              opcoes={escolhiveis.map(({ uid, nome }) => ({ id: uid, nome }))}
              ordenar
              aoEscolher={funcionarioId => mudar({ funcionarioId })}
            />
          </CampoForm>
          <GrupoForm label="Quem pode fazer a ronda" className={CAMPO_INTEIRO}>
            <SeletorDePessoas
              pessoas={escolhiveis}
              escolhidas={form.guardas.map(({ funcionarioId, nome }) => ({ uid: funcionarioId, nome }))}
              vazio={quemFazSemEscolha(form)}
              aoMudar={escolhidas =>
                mudar({
                  guardas: escolhidas.map(
                    ({ uid, nome }) =>
                      form.guardas.find(({ funcionarioId }) => funcionarioId === uid) ?? {
                        funcionarioId: uid,
                        nome,
                        prestador: ehFreelancer(porId.get(uid)),
                      },
                  ),
                })
              }
            />
          </GrupoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>

      <SecaoDoFormulario id="pontos" titulo={`Pontos (${form.checkpoints.length})`}>
        <PontosDaRonda
          pontos={form.checkpoints}
          ehBase={ehBase}
          posto={posto?.geo}
          erro={erros.checkpoints}
          aoMudar={checkpoints => mudar({ checkpoints })}
        />
      </SecaoDoFormulario>

      <SecaoDoFormulario id="horarios" titulo="Horários">
        <GrupoForm label="Dias" hint="Nenhum marcado: todos os dias.">
          <EscolhaDosDias dias={form.diasSemana} aoMudar={diasSemana => mudar({ diasSemana })} />
        </GrupoForm>
        {ehBase ? (
          <JanelasDaBase form={form} mudar={mudar} erro={erros.janelas} />
        ) : (
          <HorariosDasVoltas horarios={form.horarios} aoMudar={horarios => mudar({ horarios })} />
        )}
        <GradeDoFormulario>
          {!ehBase && (
            <CampoForm label="Duração da volta (min)">
              <CampoTexto inputMode="numeric" value={form.duracaoMin} aoMudar={duracaoMin => mudar({ duracaoMin })} />
            </CampoForm>
          )}
          <CampoForm label="Pode começar antes (min)">
            <CampoTexto
              inputMode="numeric"
              value={form.antecipacaoMin}
              aoMudar={antecipacaoMin => mudar({ antecipacaoMin })}
            />
          </CampoForm>
          <CampoForm label="Atrasa depois de (min)">
            <CampoTexto inputMode="numeric" value={form.atrasoMin} aoMudar={atrasoMin => mudar({ atrasoMin })} />
          </CampoForm>
        </GradeDoFormulario>
        {!ehBase && (
          <LinhaDeMarcar
            checked={form.encerrarAutomatico}
            aoMudar={encerrarAutomatico => mudar({ encerrarAutomatico })}
            detalhe="A volta esquecida aberta fecha sozinha dez minutos depois da duração."
          >
            Encerrar sozinha quando o tempo acabar
          </LinhaDeMarcar>
        )}
      </SecaoDoFormulario>

      <SecaoDoFormulario id="avisos" titulo="Início e avisos">
        <InicioEAvisos form={form} ehBase={ehBase} mudar={mudar} />
      </SecaoDoFormulario>
    </FormularioEmJanela>
  )
}
