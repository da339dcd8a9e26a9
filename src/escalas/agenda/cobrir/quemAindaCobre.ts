import { onde } from '@nuvem/cliente/banco'
import { type Periodo, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { emLista } from '@/data/texto/basico'
import { entreOsDias } from '../../conferir/historicoDaEscala'
import { assumePostoAte } from '../documentosAVencer'

/**
 * A pessoa volta, e quem se escalou no lugar dela seguiria na escala, e a receber por isso. Vazio quando não há ninguém, ou quem
 * pergunta não lê a agenda.
 */
export async function avisoDeQuemAindaCobre(funcionarioId: string, { de, ate }: Periodo): Promise<string> {
  const desde = de > hoje() ? de : hoje()
  if (desde > ate) return ''
  const avulsos = await lerUmaVez('turnos', onde('origem', '==', 'avulso'), ...entreOsDias(desde, ate)).catch(() => [])
  const cobrem = avulsos.filter(({ cobre, estado }) => cobre?.funcionarioId === funcionarioId && estado !== 'recusado')
  const [primeiro, ...outros] = cobrem.map(({ data }) => data).sort()
  if (!primeiro) return ''
  const nomes = [...new Set(cobrem.map(({ funcionarioNome }) => funcionarioNome || 'Alguém'))]
  const quando = outros.length ? `de ${diaBr(primeiro)} a ${diaBr(outros.at(-1))}` : `em ${diaBr(primeiro)}`
  return `${emLista(nomes)} ${nomes.length > 1 ? 'continuam' : 'continua'} na escala no lugar desta pessoa ${quando}. Tire da Agenda da Escala quem já não for preciso.`
}

type Vigilante = Parameters<typeof assumePostoAte>[0]

/** A carteira renovada, ou a reciclagem feita, traz de volta quem não podia assumir o posto. */
export async function avisoDeQuemAindaCobreORenovado(antes: Vigilante, depois: Vigilante): Promise<string> {
  const [ia, vai] = [antes, depois].map(assumePostoAte)
  return ia && vai && ia < vai ? avisoDeQuemAindaCobre(depois.id, { de: somarDias(ia, 1), ate: vai }) : ''
}
