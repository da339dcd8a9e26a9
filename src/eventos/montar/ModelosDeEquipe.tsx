/*
 * Offers saved team models as buttons that fill the event form, and lets permitted people save the
 * current openings as a model or delete one. Models are read from a collection, where their money
 * is kept apart from the lines: applying joins the two again, and saving splits them. Applying
 * changes just the draft held by the caller, while saving and deleting write to the collection
 * after a question to the person.
 */
import { Trash2 } from 'lucide-react'
import { addItem, deleteItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { juntarValoresDoEvento, separarValoresDoEvento, valor } from '../noite/valores'
import type { Evento, LocalDeEvento, ModeloDeEquipe, Vaga } from '../tipos'
import { aplicarModelo, type FormularioDoEvento, vagasParaGravar } from './formularioDoEvento'

interface Props {
  form: FormularioDoEvento
  local: LocalDeEvento | undefined
  aoAplicar: (form: FormularioDoEvento) => void
}

/**
 * Counts people, not lines: openings for 2 and 3 people add up to 5.
 */
const somarVagas = (vagas: readonly Vaga[]) => vagas.reduce((soma, v) => soma + valor(v.quantidade), 0)

/** As linhas do modelo com o dinheiro de volta; quem não pode vê-lo não o recebe. */
const comDinheiro = (modelo: ModeloDeEquipe): ModeloDeEquipe => {
  // The joining function works on an event, so the model is dressed as one with an empty roster;
  // the cast covers the fields a model doesn't have.
  const base = { vagas: modelo.vagas, materiais: modelo.materiais, escalados: [] } as unknown as Evento
  const { vagas, materiais = [] } = juntarValoresDoEvento(base, modelo.valores)
  return { ...modelo, vagas, materiais }
}

export function ModelosDeEquipe({ form, local, aoAplicar }: Props) {
  // Decides which buttons exist: deleting needs excluir and saving needs inserir, while applying a
  // model has no test of its own. With no ator, neither of the first two appears.
  const { ator } = useAuth()
  const { data } = useCollection('eventos_modelos')
  const salvando = useGravacao({ frase: () => 'Erro ao salvar o modelo.' })
  const excluindo = useGravacao({ frase: () => 'Erro ao excluir o modelo.' })
  const notify = useToast()
  // Models without a client serve everywhere; the others need the same client as the chosen place.
  // With a place of client A, general models and those of A appear, and those of B don't. Before a
  // place is chosen, only the general ones remain.
  const daqui = data.filter(m => !m.clienteId || m.clienteId === local?.clienteId)
  // Saving and deleting block each other, so two writes to the models can't be started together
  // from here.
  const ocupado = salvando.gravando || excluindo.gravando

  function aplicar(modelo: ModeloDeEquipe) {
    // The money has to be joined before applying, otherwise the form would receive lines without
    // their values.
    aoAplicar(aplicarModelo(form, comDinheiro(modelo)))
    notify(`Modelo "${modelo.nome}" aplicado — confira as vagas e escale a equipe.`)
  }

  async function salvar() {
    // The test runs on the openings that would really be stored, not on the rows on screen, so a
    // form with nothing to store stops here, before the name is asked.
    const vagas = vagasParaGravar(form.vagas)
    if (!vagas.length) return notify('Monte as vagas antes de salvar como modelo.', 'error')
    const daCasa = local?.clienteId ? ' desta casa' : ''
    const pessoas = somarVagas(vagas)
    const nome = await pedirTexto({
      titulo: 'Salvar as vagas como modelo',
      tom: 'info',
      mensagem: `O modelo guarda as vagas, os materiais e os horários deste evento. Ele aparece sempre que alguém criar evento${daCasa}.`,
      detalhes: [
        {
          rotulo: 'Vagas',
          valor: `${vagas.length} ${vagas.length === 1 ? 'linha' : 'linhas'} · ${pessoas} ${pessoas === 1 ? 'pessoa' : 'pessoas'}`,
        },
        ...(local ? [{ rotulo: 'Local', valor: local.nome }] : []),
      ],
      rotulo: 'Nome do modelo',
      placeholder: 'Ex.: Equipe padrão sábado',
      umaLinha: true,
      minimo: 2,
      confirmar: 'Salvar o modelo',
    })
    // Giving up on the question ends here, before anything is written.
    if (!nome) return
    await salvando.gravar(async () => {
      const base = { vagas, materiais: form.materiais, escalados: [] } as unknown as Evento
      // The reverse of comDinheiro: the lines come out in evento and the amounts in valores, and
      // they are stored in separate fields of the same model.
      const { evento, valores } = separarValoresDoEvento(base)
      // Times left blank are stored as null. The place is recorded too, but the list above filters
      // by client, so a model saved in one house also appears in the client's other houses.
      await addItem('eventos_modelos', {
        nome: nome.trim(),
        clienteId: local?.clienteId ?? null,
        localId: local?.id ?? null,
        vagas: evento.vagas,
        materiais: evento.materiais ?? [],
        valores: { vagas: valores!.vagas, materiais: valores!.materiais },
        horaInicio: form.horaInicio || null,
        horaFim: form.horaFim || null,
        horaChegada: form.horaChegada || null,
        horaLiberaSaida: form.horaLiberaSaida || null,
      })
      return `Modelo "${nome.trim()}" salvo — aparece sempre que criar evento${daCasa}.`
    })
  }

  async function excluir(modelo: ModeloDeEquipe) {
    const sim = await pedirConfirmacao({
      titulo: 'Excluir o modelo?',
      tom: 'perigo',
      mensagem: 'Ele deixa de aparecer na hora de criar evento. Os eventos já criados com ele não mudam.',
      detalhes: [
        { rotulo: 'Modelo', valor: modelo.nome },
        { rotulo: 'Vagas', valor: `${somarVagas(modelo.vagas)} pessoa(s)` },
      ],
      confirmar: 'Excluir o modelo',
      cancelar: 'Manter',
    })
    if (sim)
      await excluindo.gravar(async () => {
        // Removes just the model. Events keep their own copy of the openings, as applying it fills
        // the form with them.
        await deleteItem('eventos_modelos', modelo.id)
        return 'Modelo excluído.'
      })
  }

  return (
    <div className="flex flex-wrap items-center gap-2" data-sem-aviso>
      {daqui.map(modelo => (
        <span key={modelo.id} className="inline-flex items-center rounded-md border border-slate-300">
          <button
            type="button"
            onClick={() => aplicar(modelo)}
            className="alvo rounded-l-md px-3 text-sm hover:bg-slate-50"
          >
            {modelo.nome}
          </button>
          {ator && atorPode(ator, 'excluir') && (
            <BotaoIcone
              title={`Excluir o modelo ${modelo.nome}`}
              disabled={ocupado}
              onClick={() => void excluir(modelo)}
            >
              <Trash2 aria-hidden size={14} />
            </BotaoIcone>
          )}
        </span>
      ))}
      {ator && atorPode(ator, 'inserir') && (
        <Botao variante="fantasma" disabled={ocupado} onClick={() => void salvar()}>
          Salvar como modelo
        </Botao>
      )}
    </div>
  )
}
