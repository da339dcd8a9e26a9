/*
 * Edits a visiting route, new or existing, in a window of three sections: who and when, posts, and
 * what is done at each post. Changes gather in a draft, and the fields send partial updates that
 * are merged into it. Saving waits for the readings the route depends on, then checks the errors,
 * then writes, and tells the parent once that has succeeded. From here the user can also create a
 * supervision checklist, which is chosen in the draft but belongs to the route only after the
 * route is saved.
 */
import { pessoaOpcoes } from '@/cadastro/equipe/pessoaOpcoes'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras, oQueFaltaLer } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { BotaoAdicionar, BotaoRemover, LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Botao } from '@/data/ui/pagina/Botao'
import { SeletorPessoa } from '@/data/ui/pessoas/SeletorPessoa'
import { usePostosVisiveis } from '@/escalas/usePostosVisiveis'
import { useAuth } from '@/sessao/contexto'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { EscolhaDosDias } from '../../checklists/modelos/EscolhaDosDias'
import { errosDaRota, type FormularioDaRota, obrigacaoNova } from './formularioDaRota'
import { ParadasDaRota } from './ParadasDaRota'
import { criarChecklistDeSupervisao, salvarRota } from './salvarRota'

interface Props {
  /** Nulo numa rota nova, também na que nasce de uma cópia. */
  id: string | null
  /**
   * Starting point of the draft. It also names the window, so the title keeps the original name
   * while the user types another.
   */
  inicial: FormularioDaRota
  /**
   * Receives the draft after a successful save; closing without saving goes through `aoFechar`
   * alone.
   */
  aoSalvar: (form: FormularioDaRota) => void
  aoFechar: () => void
}

/**
 * These ids repeat the `id` of the sections rendered below; changing one side alone would leave an
 * entry that matches no section.
 */
const SECOES = [
  { id: 'quando', titulo: 'Quem e quando' },
  { id: 'postos', titulo: 'Postos' },
  { id: 'visita', titulo: 'Em cada posto' },
]

export function EditorDaRota({ id, inicial, aoSalvar, aoFechar }: Props) {
  const { ator } = useAuth()
  const quadro = useQuadroDaEquipe()
  const { data: postos } = usePostosVisiveis()
  const dosClientes = useCollection('clientes')
  const dosChecklists = useCollection('checklists')
  const pessoas = quadro.data
  const checklists = dosChecklists.data
  // Joins the team, clients and checklists into one state, which holds back the save and the
  // button that creates a checklist. The visible posts are not part of it.
  const leitura = estadoDasLeituras(quadro, dosClientes, dosChecklists)
  // `salvo` is the reference copy handed to the validation and to the save, and `alterado` tells
  // the window that there are changes to lose.
  const { form, mudar: setForm, salvo, alterado } = useRascunho(() => inicial)
  // An existing route is checked against its saved form. A new one, a copy included, has nothing
  // earlier to compare with and passes null.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaRota(form, checklists, id ? salvo : null))
  // A failed precondition carries a message of its own, worth showing as it is; other failures get
  // the general sentence.
  const { gravar, gravando } = useGravacao({
    frase: erro => (classeDoErro(erro) === 'failed-precondition' ? mensagemDeErro(erro) : 'Erro ao salvar a rota.'),
  })
  // Kept apart from the save, so creating a checklist has its own error sentence and does not show
  // the route as being saved.
  const criacao = useGravacao({
    frase: erro => `Não consegui criar o checklist: ${(erro as Error)?.message || 'erro'}.`,
  })
  // Merges into the latest draft and not into the one of this render. That matters when the
  // checklist arrives after a wait: spreading `form` there would undo what was typed meanwhile.
  const mudar = (mudanca: Partial<FormularioDaRota>) => setForm(antes => ({ ...antes, ...mudanca }))
  const porId = mapaPorId(dosClientes.data)

  // Takes the form as an argument instead of reading the draft, so the saving code can ask for the
  // names of whichever form it holds. An unknown supervisor gives an empty name, and an unknown or
  // unset checklist gives null.
  const nomesDe = ({ supervisorId, checklistId }: FormularioDaRota) => ({
    supervisorNome: pessoas.find(pessoa => pessoa.id === supervisorId)?.nome ?? '',
    checklistNome: checklists.find(modelo => modelo.id === checklistId)?.nome ?? null,
  })

  // A rota guarda os nomes: lidos pela metade, ficariam em branco.
  const salvarLida = useDepoisDeLer(leitura, async () =>
    cobrarErros() ? null : salvarRota({ id, form, aoAbrir: salvo, nomesDe }),
  )
  // `aoSalvar` depends on a truthy result from `gravar`, so the parent is not told of a save that
  // failed. It gets the form of the render in which the button was clicked.
  const salvar = async () => (await gravar(salvarLida)) && aoSalvar(form)

  const criarDeSupervisao = () =>
    criacao.gravar(async () => {
      // Without a signed-in actor the `&&` stops before the call, nothing is created, and the null
      // return below leaves the draft and the messages as they were.
      const checklistId = ator && (await criarChecklistDeSupervisao(ator))
      if (!checklistId) return null
      // Writes to the draft, not to the stored route: closing without saving leaves the checklist
      // created but not attached to this route.
      mudar({ checklistId })
      return 'Checklist de supervisão criado e escolhido para esta rota — dá para mudar os itens em Checklist de Rotinas.'
    })

  // The button that creates a checklist waits for the readings to be complete; otherwise a list
  // still empty would look like one without a visit checklist and invite a duplicate. Required
  // photos are keyed by their own id and not by position, so removing the second of [a, b, c]
  // leaves [a, c] with c still in its own field. `with` and `toSpliced` return new arrays, which
  // keeps the earlier draft unchanged for comparison.
  return (
    <FormularioEmJanela
      aoFechar={aoFechar}
      alterada={alterado}
      tipo={id ? 'Rota de visitas' : undefined}
      titulo={id ? inicial.nome || 'Rota' : 'Nova rota de visitas'}
      secoes={SECOES}
      principal={{ rotulo: 'Salvar rota', gravando, aoClicar: salvar }}
    >
      <SecaoDoFormulario id="quando" titulo="Quem e quando">
        <GradeDoFormulario>
          <CampoForm label="Nome da rota">
            <CampoTexto maxLength={120} value={form.nome} aoMudar={nome => mudar({ nome })} />
          </CampoForm>
          <CampoForm label="Supervisor" required error={erros.supervisorId}>
            <SeletorPessoa
              opcoes={pessoaOpcoes(pessoas, { incluirInativos: false })}
              valor={form.supervisorId}
              aoMudar={supervisorId => mudar({ supervisorId })}
              rotulo="Supervisor"
            />
          </CampoForm>
          <CampoForm label="Dia" required error={erros.data}>
            <CampoData value={form.data} aoMudar={data => mudar({ data })} />
          </CampoForm>
          <CampoForm label="Começa às">
            <CampoHora value={form.horaInicio} aoMudar={horaInicio => mudar({ horaInicio })} />
          </CampoForm>
          <GrupoForm
            label="Repetir toda semana"
            hint="Nenhum marcado: só no dia escolhido. Com dias marcados, repete a partir dele."
            className={CAMPO_INTEIRO}
          >
            <EscolhaDosDias dias={form.diasSemana} aoMudar={diasSemana => mudar({ diasSemana })} />
          </GrupoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>
      <SecaoDoFormulario id="postos" titulo={`Postos (${form.paradas.length})`}>
        <ParadasDaRota
          paradas={form.paradas}
          postos={postos}
          nomeDoCliente={clienteId => porId.get(clienteId)?.nome ?? null}
          erro={erros.paradas}
          aoMudar={paradas => mudar({ paradas })}
        />
      </SecaoDoFormulario>
      <SecaoDoFormulario id="visita" titulo="Em cada posto">
        <GradeDoFormulario>
          <CampoForm label="Tempo mínimo (min)" hint="Menos do que isto aparece como visita relâmpago.">
            <CampoTexto inputMode="numeric" value={form.permanencia} aoMudar={permanencia => mudar({ permanencia })} />
          </CampoForm>
          <CampoForm label="Checklist da visita" error={erros.checklistId}>
            <Selecao
              value={form.checklistId}
              aoEscolher={checklistId => mudar({ checklistId })}
              vazio="Sem checklist"
              opcoes={checklists}
              ordenar
            />
          </CampoForm>
        </GradeDoFormulario>
        {!oQueFaltaLer(leitura) && !checklists.some(({ paraVisita }) => paraVisita) && (
          <Botao variante="secundario" className="self-start" disabled={criacao.gravando} onClick={criarDeSupervisao}>
            Criar o checklist de supervisão
          </Botao>
        )}
        <GrupoForm label="Fotos obrigatórias">
          <div className="flex flex-col gap-2">
            {form.obrigacoes.map(({ id: qual, nome }, i) => (
              <div key={qual} className="flex items-center gap-2">
                <CampoTexto
                  aria-label={`Foto ${i + 1}`}
                  maxLength={200}
                  value={nome}
                  aoMudar={novo => mudar({ obrigacoes: form.obrigacoes.with(i, { id: qual, nome: novo }) })}
                />
                <BotaoRemover
                  aria-label={`Remover: ${nome || `foto ${i + 1}`}`}
                  onClick={() => mudar({ obrigacoes: form.obrigacoes.toSpliced(i, 1) })}
                />
              </div>
            ))}
            <BotaoAdicionar onClick={() => mudar({ obrigacoes: [...form.obrigacoes, obrigacaoNova()] })}>
              Foto obrigatória
            </BotaoAdicionar>
          </div>
        </GrupoForm>
        <LinhaDeMarcar
          checked={form.enviarRelatorioAoConcluir}
          aoMudar={enviarRelatorioAoConcluir => mudar({ enviarRelatorioAoConcluir })}
          detalhe='Assim que o posto fica completo, a quem recebe "Relatório da visita" no cadastro do cliente.'
        >
          Mandar o relatório ao cliente
        </LinhaDeMarcar>
      </SecaoDoFormulario>
    </FormularioEmJanela>
  )
}
