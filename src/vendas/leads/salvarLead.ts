import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import { acaoParaGuardar } from './atividades'
import { moverLead } from './etapas'
import { type AcaoEmEdicao, type FormularioDoLead, leadDoFormulario } from './painel/formularioDoLead'

const COLECAO = 'oportunidades'

/** Só o que mudou vai ao servidor, e o que saiu do lead sai também de lá. */
export async function gravarLeadMudado(guardado: Oportunidade, mudado: Oportunidade): Promise<void> {
  const saiu = Object.fromEntries(Object.keys(guardado).map(campo => [campo, undefined]))
  await gravarEdicao(COLECAO, guardado.id, guardado, { ...saiu, ...mudado })
}

/** Devolve o lead como ficou, já com o id. */
export async function criarLead(form: FormularioDoLead, acao: AcaoEmEdicao, por: string): Promise<Oportunidade> {
  const agora = agoraEmISO()
  const proximaAcao = acaoParaGuardar(acao)
  const lead: Omit<Oportunidade, 'id'> = {
    ...leadDoFormulario(form),
    etapa: 'Lead',
    eventos: [{ etapa: 'Lead', em: agora, ...(por && { por }) }],
    abertoEm: agora,
    ...(proximaAcao && { proximaAcao }),
  }
  return { ...lead, id: await addItem(COLECAO, lead) }
}

/** `aberto` é o lead como estava quando o formulário se abriu. */
export const gravarDadosDaEmpresa = (aberto: Oportunidade, form: FormularioDoLead): Promise<void> =>
  gravarEdicao(COLECAO, aberto.id, aberto, leadDoFormulario(form))

/** Devolve a frase a dizer; sem motivo, nada se grava. */
export async function registrarPerda(
  lead: Oportunidade,
  { motivo, detalhe, por, hoje }: { motivo: string; detalhe: string; por: string; hoje: Dia },
): Promise<string> {
  const movido = moverLead(lead, 'Perdeu', agoraEmISO(), hoje, {
    motivoPerda: motivo,
    motivoPerdaDetalhe: detalhe,
    por,
  })
  if (!movido) throw new Error('Escolha o motivo da perda.')
  await gravarLeadMudado(lead, movido.lead)
  return `${lead.nome} foi marcado como perdido (${motivo}).`
}
