/*
 * Shows a button that moves people to the 'soma' permission model in bulk, limited to those whose
 * access stays the same. Each render picks the candidates and hides the button when there are
 * none. A click sorts out who can move unchanged, asks for confirmation with both counts, and only
 * then writes the profiles.
 */
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { daMaisDoQueTem } from '@/sessao/permissoes/alcance'
import { idsDosGrupos } from '@/sessao/permissoes/perfil'
import type { Grupo } from '@/sessao/tipos'
import type { Membro } from '../grupos/membros'
import { grupoDaPessoa } from './contribuicao'
import { mudancaAoSomar, nadaMuda } from './modeloNovo'
import { MudancaPelaMetade, mudarPerfis } from './mudarPerfis'

interface Props {
  usuarios: readonly Membro[]
  grupos: ReadonlyMap<string, Grupo>
}

/** Em milhares de pessoas há poucas dezenas de acessos diferentes: cada um se compara uma vez. */
function paraQuemNadaMuda(usuarios: readonly Membro[], grupos: Props['grupos']): Membro[] {
  // Maps an access key to its answer for this one call. The key holds everything the answer
  // depends on besides the shared groups: role, group ids and permissions. A new input to the
  // comparison must also enter the key, or people who differ would share an answer.
  const conhecidos = new Map<string, boolean>()
  return usuarios.filter(usuario => {
    const { permissoes, role = 'Colaborador' } = usuario
    const acesso = JSON.stringify([role, idsDosGrupos(usuario), permissoes])
    // A stored false is kept, because ?? falls through only when the key has not been seen yet.
    const nada = conhecidos.get(acesso) ?? nadaMuda(mudancaAoSomar(permissoes, grupoDaPessoa(usuario, grupos), role))
    conhecidos.set(acesso, nada)
    return nada
  })
}

/** Para quem veio de antes de o grupo somar: passa todos os que não ganham nem perdem nada com isso. */
export function PassarParaOModeloNovo({ usuarios, grupos }: Props) {
  const { gravar, gravando: passando } = useGravacao({
    frase(erro) {
      // Only MudancaPelaMetade carries the progress: 3 done out of 10 reads "Passei 3 de 10".
      const { feitos = 0, total = 0, cause } = erro instanceof MudancaPelaMetade ? erro : {}
      const motivo = (cause instanceof Error && cause.message) || 'erro ao gravar'
      return `Passei ${feitos} de ${total}; o resto não: ${motivo}. Tente de novo.`
    },
  })
  const { ator } = useAuth()
  const podeMudar = (u: Membro) => ator !== null && !daMaisDoQueTem(ator, u, [...grupos.values()])
  const antigos = usuarios.filter(u => u.permissoesModelo !== 'soma' && podeMudar(u))
  if (!antigos.length) return null

  async function passar(): Promise<string | null> {
    const iguais = paraQuemNadaMuda(antigos, grupos)
    // With 12 candidates of whom 9 keep the same access, the dialog shows 9 and 3.
    const restam = antigos.length - iguais.length
    const confirmou = await pedirConfirmacao({
      titulo: 'Passar para o modelo novo de permissões?',
      mensagem:
        'No modelo novo, o que é da pessoa soma ao que vem do grupo. Só passam aqui aqueles para quem isso não muda nada.',
      detalhes: [
        { rotulo: 'Passam agora', valor: iguais.length },
        { rotulo: 'Ficam, para você decidir um a um', valor: restam },
      ],
      confirmar: 'Passar',
    })
    // Declining returns null before anything is written.
    if (!confirmou) return null
    await mudarPerfis(iguais, () => ({ permissoesModelo: 'soma' }))
    const n = iguais.length
    return `${n} pessoa${n === 1 ? '' : 's'} no modelo novo — o acesso de ninguém mudou.`
  }

  return (
    <Botao variante="secundario" disabled={passando} onClick={() => gravar(passar)}>
      {passando ? 'Passando…' : `Modelo novo de permissões (${antigos.length})`}
    </Botao>
  )
}
