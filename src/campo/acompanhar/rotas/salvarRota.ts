/*
 * Saves the route form, as a new document or as an edit, and answers with the sentence to show the
 * user. It also creates the supervision checklist out of a ready-made model. Both paths turn a
 * form into a record before writing it.
 */
import { diaBr } from '@/data/calendario/textos'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import { primeiroNome } from '@/data/texto/basico'
import type { Ator } from '@/sessao/permissoes/ator'
import { lerItem } from '../../checklists/checklistMotor'
import { formularioDoModelo, registroDoModelo } from '../../checklists/modelos/formularioDoModelo'
import { MODELOS_PRONTOS } from '../../checklists/modelos/modelosProntos'
import { type FormularioDaRota, registroDaRota } from './formularioDaRota'

interface Salvamento {
  /** Nulo numa rota nova. */
  id: string | null
  form: FormularioDaRota
  aoAbrir: FormularioDaRota
  nomesDe: (form: FormularioDaRota) => { supervisorNome: string; checklistNome: string | null }
}

export async function salvarRota({ id, form, aoAbrir, nomesDe }: Salvamento): Promise<string> {
  const nova = registroDaRota(form, nomesDe(form))
  if (id) {
    // The form as it was opened goes through the same conversion as the edited one, so both sides
    // have the same shape. A minimum retyped as "15 " still gives 15 on each side and does not
    // look like a change.
    await gravarEdicao('rotas_visitas', id, registroDaRota(aoAbrir, nomesDe(aoAbrir)), nova)
    return 'Rota atualizada!'
  }
  await addItem('rotas_visitas', nova)
  return `Rota criada — aparece no app do ${primeiroNome(nova.supervisorNome)} no dia ${diaBr(nova.data)}.`
}

const DA_SUPERVISAO = 'supervisao-posto'

/** O checklist que quase toda rota usa, feito da lista pronta; responde o id dele. */
export async function criarChecklistDeSupervisao(quem: Pick<Ator, 'uid' | 'nome'>): Promise<string | null> {
  const pronto = MODELOS_PRONTOS.find(({ id }) => id === DA_SUPERVISAO)
  if (!pronto) return null
  // The blank form is spread first so that the model's values win. Item ids come from the
  // position: `sup-1`, `sup-2` and so on.
  const form = {
    ...formularioDoModelo(),
    nome: pronto.nome,
    meta: String(pronto.meta ?? ''),
    paraVisita: true,
    modeloProntoId: pronto.id,
    itens: pronto.itens.map((item, i) => lerItem({ ...item, id: `sup-${i + 1}` })),
  }
  const semNomes = { funcionarioNome: null, clienteNome: null, postoNome: null }
  return addItem('checklists', {
    ...registroDoModelo(form, semNomes),
    criadoPorUid: quem.uid,
    criadoPorNome: quem.nome,
  })
}
