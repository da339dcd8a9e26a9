import { paraMs } from '@/data/calendario/fuso'
import { dataHoraBrAs } from '@/data/calendario/textos'
import type { SenhaDoPortal } from '@/sessao/tipos'

const NOVA_MS = 7 * 86_400_000

const quando = ({ criadaEm, como }: SenhaDoPortal): string => `em ${dataHoraBrAs(criadaEm)}, ${como}`

/** Diz também a anterior: quem volta a ter senha sabe assim se outra pessoa entrou por si entretanto. */
export function senhaNovaNoInicio(senhas: readonly SenhaDoPortal[] = [], agora: string): string | null {
  const [ultima, anterior] = senhas
  if (!ultima || paraMs(agora)! - paraMs(ultima.criadaEm)! > NOVA_MS) return null
  const aDeAntes = anterior ? ` A anterior, ${quando(anterior)}.` : ''
  return `A sua senha do portal foi criada ${quando(ultima)}.${aDeAntes} Se não foi você, fale já com a empresa.`
}
