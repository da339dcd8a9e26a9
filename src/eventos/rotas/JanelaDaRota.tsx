/*
 * Draws the window where a night route is created or edited; a null `rota` means a new one. The
 * form is a draft seeded by formularioDaRota, and each field writes a partial change back through
 * `campo`, replacing the stop and task arrays instead of mutating them. Saving first checks the
 * errors, then either adds a whole new record or hands the opening and current forms to
 * gravarRota. Deleting goes through a confirmation, and both paths close the window only when
 * `gravar` reports success.
 */
import { ArrowDown, ArrowUp, Trash2 } from 'lucide-react'
import { EscolhaDosDias } from '@/campo/checklists/modelos/EscolhaDosDias'
import { hoje } from '@/data/calendario/fuso'
import { addItem, deleteItem } from '@/data/gravacao/itens'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { primeiroInteiro } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoAdicionar, BotaoRemover } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import type { LocalDeEvento, RotaDaNoite } from '../tipos'
import { errosDaRota, type FormularioDaRota, formularioDaRota, obrigacaoNova, rotaParaGravar } from './formularioDaRota'
import { gravarRota } from './gravarRota'

interface Props {
  rota: RotaDaNoite | null
  /**
   * The full list, inactive houses included: it resolves names, while the selector below filters
   * it. A stop may point to a house that is no longer here.
   */
  casas: readonly LocalDeEvento[]
  pessoas: readonly { id: string; nome?: string }[]
  /**
   * Takes effect only with an existing `rota`; a new route has nothing to delete, so the footer
   * button stays out.
   */
  podeExcluir: boolean
  aoFechar: () => void
}

/**
 * The house selector keeps an empty value, so each choice appends a stop without a time and leaves
 * the selector ready for the next one. Inactive houses and those already in the route are not
 * offered. Task rows are keyed by the id given in obrigacaoNova, not by their text, so typing does
 * not remount the input.
 */
export function JanelaDaRota({ rota, casas, pessoas, podeExcluir, aoFechar }: Props) {
  // `salvo` goes to gravarRota as the state at opening, `form` holds the current edits, and
  // `alterado` tells the window that there are unsaved changes. A new route starts on today's
  // date.
  const { form, mudar, salvo, alterado } = useRascunho(() => formularioDaRota(rota, hoje()))
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaRota(form))
  const { gravar, gravando } = useGravacao()
  // Merges into the latest draft through an updater function, so changing one field keeps the
  // others. The merge is shallow: a caller that changes a list must pass the whole new list.
  const campo = (mudanca: Partial<FormularioDaRota>) => mudar(antes => ({ ...antes, ...mudanca }))
  // What rotaParaGravar needs to turn ids into names and coordinates. `rota` is included as the
  // fallback for people and houses that have left the lists.
  const nomes = { casas, pessoas, rota }
  // Keeps a house from being offered twice. The id serves as the React key and as the lookup key
  // when saving, so a repeated house would make both ambiguous.
  const naRota = new Set(form.paradas.map(p => p.id))
  // Tries the current name, then the one stored with the route, and last the text for a house that
  // cannot be found. `??` moves on only for null or undefined.
  const nomeDaCasa = (id: string) =>
    casas.find(c => c.id === id)?.nome ??
    rota?.paradas.find(p => p.localId === id)?.localNome ??
    seNaoVeio('eventos_locais', 'casa excluída')
  const { paradas } = form
  // Swaps two stops. `with` returns copies and both values are read from the original `paradas`,
  // so the second write does not depend on the first: for [A, B, C], trocar(2, 1) goes through [A,
  // B, B] to [A, C, B]. Both positions must exist, which the disabled arrows at the two ends of
  // the list ensure.
  const trocar = (a: number, b: number) => campo({ paradas: paradas.with(a, paradas[b]!).with(b, paradas[a]!) })
  // When the saved supervisor is missing from `pessoas`, the selector gets one extra option with
  // the stored name. Without it, the current value would match no option.
  const supervisorSaiu = rota && !pessoas.some(p => p.id === rota.supervisorUid)

  async function salvar() {
    // A truthy result means that errosDaRota found a problem, so nothing is written.
    if (cobrarErros()) return
    const feito = await gravar(async () => {
      // An edit needs both forms, because gravarRota converts each of them to a record before
      // writing; a new route has no earlier state to set against.
      if (rota) await gravarRota(rota.id, salvo, form, nomes)
      else await addItem('eventos_rotas', rotaParaGravar(form, nomes))
      return rota ? 'Rota atualizada.' : 'Rota criada.'
    }, 'salvar a rota')
    if (feito) aoFechar()
  }

  // Works from the stored route and not from the draft, so the confirmation describes what will be
  // deleted. If three stops are stored and one was just removed on screen, it still shows 3.
  async function apagar({ id, nome, supervisorNome, paradas: gravadas }: RotaDaNoite) {
    // A missing name or supervisor leaves its row out of the details; the number of stops is shown
    // even when it is zero.
    const sim = await pedirConfirmacao({
      titulo: 'Apagar esta rota?',
      tom: 'perigo',
      mensagem: 'A rota deixa de existir para as próximas noites. As noites já feitas continuam guardadas.',
      detalhes: [
        ...(nome ? [{ rotulo: 'Rota', valor: nome }] : []),
        ...(supervisorNome ? [{ rotulo: 'Supervisor', valor: supervisorNome }] : []),
        { rotulo: 'Paradas', valor: String(gravadas.length) },
      ],
      confirmar: 'Apagar a rota',
      cancelar: 'Manter',
    })
    if (!sim) return
    const feito = await gravar(async () => {
      await deleteItem('eventos_rotas', id)
      return 'Rota apagada.'
    }, 'apagar a rota')
    if (feito) aoFechar()
  }

  return (
    <Janela
      open
      size="lg"
      title={rota ? rota.nome || 'Rota da noite' : 'Nova rota da noite'}
      alterada={alterado}
      aoFechar={aoFechar}
      footer={
        rota &&
        podeExcluir && (
          <Botao
            variante="fantasma"
            icone={<Trash2 aria-hidden size={16} />}
            disabled={gravando}
            onClick={() => void apagar(rota)}
          >
            Apagar
          </Botao>
        )
      }
      principal={{ rotulo: 'Salvar rota', gravando, aoClicar: salvar }}
    >
      <GradeDoFormulario>
        <CampoForm label="Nome da rota">
          <CampoTexto maxLength={120} value={form.nome} aoMudar={nome => campo({ nome })} />
        </CampoForm>
        <CampoForm label="Quem vai" required error={erros.supervisorUid}>
          <Selecao
            value={form.supervisorUid}
            opcoes={[
              ...pessoas.map(({ id, nome }) => ({ id, nome: nome || 'sem nome' })),
              ...(supervisorSaiu ? [{ id: rota.supervisorUid, nome: rota.supervisorNome || 'quem já saiu' }] : []),
            ]}
            ordenar
            buscar
            aoEscolher={supervisorUid => campo({ supervisorUid })}
          />
        </CampoForm>
        <CampoForm label="Noite" error={erros.data}>
          <CampoData value={form.data} aoMudar={data => campo({ data })} />
        </CampoForm>
        <CampoForm label="Começa às">
          <CampoHora value={form.horaInicio} aoMudar={horaInicio => campo({ horaInicio })} />
        </CampoForm>
        <CampoForm label="Tempo mínimo em cada casa (min)">
          <CampoTexto
            inputMode="numeric"
            maxLength={4}
            value={form.permanencia}
            aoMudar={texto => campo({ permanencia: primeiroInteiro(texto) })}
          />
        </CampoForm>
        <GrupoForm
          label="Repetir toda semana"
          hint="Nenhum marcado: só na noite escolhida. Com dias marcados, repete a partir dela."
          className={CAMPO_INTEIRO}
        >
          <EscolhaDosDias dias={form.diasSemana} aoMudar={diasSemana => campo({ diasSemana })} />
        </GrupoForm>
        <GrupoForm label="Casas, na ordem" error={erros.paradas} className={CAMPO_INTEIRO}>
          <div className="flex flex-col gap-2">
            {paradas.map(({ id, horaPrevista }, i) => {
              // The row is keyed by house id, so it keeps its identity when the order changes,
              // while `i` is the position that the handlers edit. Changing the time rebuilds the
              // stop from `id` and the new hour.
              const nome = nomeDaCasa(id)
              return (
                <div key={id} className="flex flex-wrap items-center gap-2">
                  <span className="min-w-0 flex-1 basis-40">
                    {i + 1}. {nome}
                  </span>
                  <CampoHora
                    aria-label={`Hora prevista em ${nome}`}
                    value={horaPrevista}
                    aoMudar={hora => campo({ paradas: paradas.with(i, { id, horaPrevista: hora }) })}
                  />
                  <BotaoIcone title={`Subir: ${nome}`} disabled={i === 0} onClick={() => trocar(i, i - 1)}>
                    <ArrowUp aria-hidden size={16} />
                  </BotaoIcone>
                  <BotaoIcone
                    title={`Descer: ${nome}`}
                    disabled={i === paradas.length - 1}
                    onClick={() => trocar(i, i + 1)}
                  >
                    <ArrowDown aria-hidden size={16} />
                  </BotaoIcone>
                  <BotaoRemover
                    aria-label={`Remover da rota: ${nome}`}
                    onClick={() => campo({ paradas: paradas.toSpliced(i, 1) })}
                  />
                </div>
              )
            })}
            <Selecao
              aria-label="Pôr uma casa na rota"
              value=""
              vazio="Pôr uma casa na rota…"
              opcoes={casas.filter(c => c.status !== 'Inativo' && !naRota.has(c.id))}
              ordenar
              aoEscolher={id => id && campo({ paradas: [...paradas, { id, horaPrevista: '' }] })}
            />
          </div>
        </GrupoForm>
        <GrupoForm label="O que fazer em cada casa" className={CAMPO_INTEIRO}>
          <div className="flex flex-col gap-2">
            {form.obrigacoes.map(({ id, texto }, i) => (
              <div key={id} className="flex items-center gap-2">
                <CampoTexto
                  aria-label={`Tarefa ${i + 1}`}
                  maxLength={200}
                  value={texto}
                  aoMudar={novo => campo({ obrigacoes: form.obrigacoes.with(i, { id, texto: novo }) })}
                />
                <BotaoRemover
                  aria-label={`Remover: ${texto || `tarefa ${i + 1}`}`}
                  onClick={() => campo({ obrigacoes: form.obrigacoes.toSpliced(i, 1) })}
                />
              </div>
            ))}
            <BotaoAdicionar onClick={() => campo({ obrigacoes: [...form.obrigacoes, obrigacaoNova()] })}>
              Tarefa
            </BotaoAdicionar>
          </div>
        </GrupoForm>
      </GradeDoFormulario>
    </Janela>
  )
}
