/*
 * Confirms with the person before group invitations go out, asks the connector to queue them and
 * puts its answer into words for the screen. The two functions that reach several people open a
 * confirmation first and send nothing when it is declined; the one for a single guest sends at
 * once.
 */
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { chamarAcaoDoConector } from '../conexao/chamarAcaoDoConector'
import type { GrupoDoWhatsAppQr, RitmoDosConvites } from '../tipos'
import { estimativaDaFila } from '../waQrMotor/ritmo'

type Grupo = Pick<GrupoDoWhatsAppQr, 'id' | 'nome'>

const convites = (n: number) => (n === 1 ? '1 convite' : `${n} convites`)
const pessoas = (n: number) => (n === 1 ? '1 pessoa' : `${n} pessoas`)
const detalhes = ({ nome }: Grupo, n: number) => [
  { rotulo: 'Grupo', valor: nome || 'Grupo' },
  { rotulo: 'Pessoas', valor: n },
]

/** Nulo quando a pessoa desistiu. */
export async function convidarEscolhidos(
  grupo: Grupo,
  escolhidos: readonly string[],
  ritmo: Partial<RitmoDosConvites> | undefined,
) {
  // The count is of the list as given, while the server's `convidar` drops repeated keys, so fewer
  // may be queued than the dialog says.
  const n = escolhidos.length
  const pode = await pedirConfirmacao({
    titulo: `Mandar o convite a ${pessoas(n)}?`,
    tom: 'info',
    mensagem: estimativaDaFila(n, ritmo),
    detalhes: detalhes(grupo, n),
    confirmar: `Mandar ${convites(n)}`,
    cancelar: 'Voltar',
  })
  return pode ? chamarAcaoDoConector('convidar', { grupoId: grupo.id, pessoas: [...escolhidos] }) : null
}

/** Nulo quando a pessoa desistiu; senão, a frase a dizer. */
export async function reenviarAQuemNaoEntrou(grupo: Grupo, n: number): Promise<string | null> {
  const pode = await pedirConfirmacao({
    titulo: 'Reenviar o convite a quem não entrou?',
    tom: 'info',
    mensagem: 'O convite sai de novo pela fila, um por vez, só para quem foi convidado e ainda não entrou no grupo.',
    detalhes: detalhes(grupo, n),
    confirmar: `Reenviar ${convites(n)}`,
    cancelar: 'Voltar',
  })
  if (!pode) return null
  const feito = await chamarAcaoDoConector('reenviarConvite', { grupoId: grupo.id, todos: true })
  const { enfileirados = 0, pulados = [], estimativa = '' } = feito
  // A reason shared by three skipped people is said once. Parts that come out empty are filtered
  // below, so they leave no stray space.
  const motivos = [...new Set(pulados.map(({ motivo }) => motivo))].join(' ')
  return [`${enfileirados} convite(s) na fila.`, estimativa, motivos && `De fora: ${motivos}`].filter(Boolean).join(' ')
}

export async function reenviarAUm(grupoId: string, chave: string): Promise<string> {
  const { enfileirados = 0, pulados } = await chamarAcaoDoConector('reenviarConvite', { grupoId, chaves: [chave] })
  // One key was asked for, so the first skipped entry holds its reason. A key the group does not
  // know comes back in neither count, hence the fallback.
  return enfileirados > 0
    ? 'Convite na fila.'
    : `Não foi para a fila: ${pulados?.[0]?.motivo || 'sem motivo informado'}`
}
