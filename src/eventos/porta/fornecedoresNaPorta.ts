import { horaDoInstante } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { ehDescritor } from '@/data/rosto/descritor'
import { primeiroNome } from '@/data/texto/basico'
import { acessosAindaDentro } from '../fornecedores/acessos'
import type { AcessoDeTerceiro, CredencialDeTerceiro } from '../tipos'
import type { ListasDeRostos } from './reconhecer'
import type { AcaoNaPorta } from './tentativas'

/** Uma credencial como o tablet da casa a recebe: com o rosto, e sem o segredo do código. */
export interface CredencialDoTotem
  extends Pick<
    CredencialDeTerceiro,
    'eventoId' | 'eventoData' | 'localId' | 'pessoaId' | 'pessoaNome' | 'funcao' | 'empresaNome' | 'zonas' | 'placa'
  > {
  credencialId: string
  /** O mesmo nas credenciais de uma só pessoa, ainda que de empresas diferentes. */
  grupo: string
  descriptor?: number[]
  prestadorIdMesmaPessoa?: string
}

// Um id de documento não tem "/": o de um grupo nunca se confunde com o de um prestador.
const MARCA = 'fornecedor/'
export const grupoDoRosto = (id: string): string | null => (id.startsWith(MARCA) ? id.slice(MARCA.length) : null)
const rostoDoGrupo = (grupo: string): string => MARCA + grupo

/** Junta às listas quem é de fornecedor. Quem trabalha nos dois lados é, nesta noite, o do lado em que está escalado. */
export function juntarRostosDeFornecedores(
  { daNoite, todos }: ListasDeRostos,
  credenciais: readonly CredencialDoTotem[],
  ficamPrestadores: ReadonlySet<string>,
): ListasDeRostos & { fornPorGrupo: ReadonlyMap<string, readonly CredencialDoTotem[]> } {
  const comRosto = credenciais.filter(
    c => ehDescritor(c.descriptor) && !ficamPrestadores.has(c.prestadorIdMesmaPessoa ?? ''),
  )
  if (!comRosto.length) return { daNoite, todos, fornPorGrupo: new Map() }
  const fornPorGrupo = agruparPor(comRosto, c => c.grupo || c.pessoaId)
  const rostos = [...fornPorGrupo].map(([grupo, dele]) => {
    const [descriptor, ...amostras] = new Map(dele.map(c => [c.pessoaId, c.descriptor!])).values()
    return { funcionarioId: rostoDoGrupo(grupo), nome: dele[0]!.pessoaNome, descriptor: descriptor!, amostras }
  })
  const saem = new Set(comRosto.map(c => c.prestadorIdMesmaPessoa).filter(Boolean))
  const comEles = (lista: ListasDeRostos['todos']) => [
    ...lista.filter(({ funcionarioId }) => !saem.has(funcionarioId)),
    ...rostos,
  ]
  return { daNoite: comEles(daNoite), todos: comEles(todos), fornPorGrupo }
}

/**
 * Das credenciais de uma pessoa, a que vale agora: aquela com que entrou por último e ainda não saiu, senão a da primeira destas
 * noites que a tenha. As de noites que já acabaram ficam para quem não tem outra: muitos esquecem-se de sair.
 */
export function credencialDeAgora(
  credenciais: readonly CredencialDoTotem[],
  acessos: readonly AcessoDeTerceiro[],
  noites: readonly string[],
  emCurso: readonly string[] = credenciais.map(({ eventoId }) => eventoId),
): CredencialDoTotem | undefined {
  const dentro = acessosAindaDentro(acessos)
    .sort((a, b) => b.em.localeCompare(a.em))
    .flatMap(acesso => credenciais.find(c => c.credencialId === acesso.credencialId) ?? [])
  const daNoite = noites.flatMap(noite => credenciais.find(c => c.eventoId === noite) ?? [])
  const servem = [...dentro, ...daNoite]
  return servem.find(({ eventoId }) => emCurso.includes(eventoId)) ?? servem[0]
}

/** Por que a passagem não se registra; nulo quando se registra. */
export function recusaDaPassagem(
  { credencialId, pessoaNome }: Pick<CredencialDoTotem, 'credencialId' | 'pessoaNome'>,
  acessos: readonly AcessoDeTerceiro[],
  acao: AcaoNaPorta,
): string | null {
  const entrada = acessosAindaDentro(acessos.filter(a => a.credencialId === credencialId))[0]
  if (!!entrada === (acao === 'saida')) return null
  const nome = primeiroNome(pessoaNome)
  if (!entrada) return `${nome} ainda não registrou a ENTRADA. Toque em CHECK-IN (verde).`
  const hora = horaDoInstante(entrada.em)
  return `${nome} já entrou${hora && ` às ${hora}`}. Para SAIR, toque em CHECK-OUT (azul).`
}
