/*
 * Puts one person on a post for daily work and lists the daily assignments already in force, each
 * removable when the user has the right. The draft starts from an existing daily assignment;
 * saving validates it and passes it to `escalarFreelancer`, which rereads the person's assignments
 * before writing and falls back on the ones given here if they don't come in time. The write is
 * matched by post, so choosing a different post adds an assignment or updates the one there, and
 * leaves the others alone. Scheduling and removing share one `gravar`, whose busy flag also
 * disables the remove buttons.
 */
import { Trash2 } from 'lucide-react'
import { postosAtivos } from '@/cadastro/organizacao/situacaoDoPosto'
import type { Funcionario } from '@/cadastro/tipos'
import { primeiroNome } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { type Escalacao, ehDiaria, escalarFreelancer, horarioDaEscala, tirarDaEscala } from './freelancer'

interface Props {
  pessoa: Funcionario
  /**
   * All of this person's, not just the daily ones: the save needs the employee assignments to
   * refuse a post where the person is already on the regular team.
   */
  lotacoes: readonly Lotacao[]
  escalas: readonly Lotacao[]
  postos: readonly Posto[]
  podeTirar: boolean
  aoFechar: () => void
}

export function JanelaDeEscalar({ pessoa, lotacoes, escalas, postos, podeTirar, aoFechar }: Props) {
  const diarias = lotacoes.filter(ehDiaria)
  const emVigor = diarias.filter(lotacaoEmVigor)
  // Starts from the person's first daily assignment: with 08:00 to 18:00 at a post, the window
  // opens with that post and those hours. With none, or with a missing field, the value is blank.
  const { form, mudar, alterado } = useRascunho((): Escalacao => {
    const { postoId = '', horaEntrada = '', horaSaida = '' } = diarias[0] ?? {}
    return { postoId, horaEntrada, horaSaida }
  })
  // Only the post is required. Hours may stay blank, and the assignment then shows without a time.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({ postoId: !form.postoId && 'Escolha o posto.' }))
  const { gravar, gravando } = useGravacao()
  // Merges into the draft as it is at that moment, so changing one field keeps the others; picking
  // another post keeps the hours.
  const campo = (mudanca: Partial<Escalacao>) => mudar(antes => ({ ...antes, ...mudanca }))
  // `postos` holds just the posts this user can see, so an id outside it gets the generic word.
  const nomeDoPosto = (id: string) => postos.find(posto => posto.id === id)?.nome ?? 'posto'

  async function escalar() {
    if (cobrarErros()) return
    // The post's name is stored in the assignment along with its id; the list page falls back on
    // that copy when the post isn't visible.
    const lugar = { postoNome: nomeDoPosto(form.postoId), lotacoes, escalas }
    // Closes only on a truthy result, so the draft is still there when the save doesn't go
    // through.
    if (await gravar(() => escalarFreelancer(pessoa, form, lugar), 'escalar')) aoFechar()
  }
  async function tirar(lotacao: Lotacao) {
    const posto = nomeDoPosto(lotacao.postoId)
    const horario = horarioDaEscala(lotacao)
    const sim = await pedirConfirmacao({
      titulo: `Tirar ${primeiroNome(pessoa.nome)} de ${posto}?`,
      mensagem: 'A escala desta pessoa neste posto é apagada. As outras escalas dela não mudam.',
      detalhes: [
        { rotulo: 'Pessoa', valor: pessoa.nome },
        { rotulo: 'Posto', valor: posto },
        ...(horario ? [{ rotulo: 'Horário', valor: horario }] : []),
      ],
      tom: 'perigo',
      confirmar: 'Remover a escala',
      cancelar: 'Manter',
    })
    // The window stays open afterwards, so several assignments can be removed in a row.
    // Everybody's assignments go along because one that still holds days worked as an employee is
    // ended, not deleted.
    if (sim) await gravar(() => tirarDaEscala(lotacao, escalas), 'remover a escala')
  }

  return (
    <Janela
      open
      title={`Escalar ${primeiroNome(pessoa.nome)}`}
      alterada={alterado}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Escalar', gravando, aoClicar: escalar }}
    >
      <GradeDoFormulario>
        <CampoForm label="Posto" required error={erros.postoId} className={CAMPO_INTEIRO}>
          <Selecao
            value={form.postoId}
            vazio="Escolha o posto"
            opcoes={postosAtivos(postos, form.postoId)}
            ordenar
            aoEscolher={postoId => campo({ postoId })}
          />
        </CampoForm>
        <CampoForm label="Entrada">
          <CampoHora value={form.horaEntrada} aoMudar={horaEntrada => campo({ horaEntrada })} />
        </CampoForm>
        <CampoForm label="Saída">
          <CampoHora value={form.horaSaida} aoMudar={horaSaida => campo({ horaSaida })} />
        </CampoForm>
      </GradeDoFormulario>
      {emVigor.length > 0 && (
        <BlocoDaJanela titulo="Onde já está">
          <ul className="divide-y divide-slate-100">
            {emVigor.map(lotacao => (
              <li key={lotacao.id} className="flex items-center gap-2 py-1 text-sm">
                <span className="min-w-0 flex-1">
                  {nomeDoPosto(lotacao.postoId)}{' '}
                  <span className="text-slate-600 tabular-nums">{horarioDaEscala(lotacao)}</span>
                </span>
                {podeTirar && (
                  <BotaoIcone
                    title={`Remover a escala em ${nomeDoPosto(lotacao.postoId)}`}
                    disabled={gravando}
                    onClick={() => void tirar(lotacao)}
                  >
                    <Trash2 aria-hidden size={16} />
                  </BotaoIcone>
                )}
              </li>
            ))}
          </ul>
        </BlocoDaJanela>
      )}
    </Janela>
  )
}
