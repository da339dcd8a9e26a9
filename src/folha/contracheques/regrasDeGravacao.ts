import type { MudancaDeDocumento, OutroRegistro, Procura } from '@nuvem/comum/acesso'
import type { Filtro } from '@nuvem/comum/consulta'
import { recusarSe } from '@nuvem/comum/erros'
import type { Funcionario } from '@/cadastro/tipos'
import { respondeAoProprioPapel } from '@/comunicacao/publicados/regrasDeGravacao'
import { temLimites } from '@/sessao/permissoes/alcance'
import type { Ator } from '@/sessao/permissoes/ator'
import type { ColecaoConhecida } from '@/sessao/permissoes/dados'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { cuidaDaFolha, fechaAFolha } from '../direitos'
import { conferirContracheque } from './conferirContracheque'
import { type Contracheque, idDoContracheque, LIMITE_DE_MODELOS, origemCongelada } from './contracheque'
import { jaOViu, tomariaOLugarDoFechamento } from './planoDePublicacao'

const JA_O_VIU =
  'Alguém publicou estes contracheques agora, e há quem já os tenha visto. Prepare a publicação de novo: só vai o que falta.'

/** O que só o servidor grava, com a empresa que pagou. */
const PAGAMENTOS = [
  'folhas_fechadas_linhas',
  'folhas_complementares_linhas',
  'decimos_fechados_linhas',
  'contracheques_importados',
] as const satisfies readonly ColecaoConhecida[]

/**
 * Só a empresa é de quem publica: dizendo que a sua pagou, chegaria a qualquer pessoa das outras. Quem já lá trabalhou recebe os de
 * então; a ficha em que se corrigiu a empresa não diz a de antes, e sabe-se por quem pagou.
 */
function ehDeOutraEmpresa(
  quem: Ator,
  { antes, depois }: MudancaDeDocumento,
  outro: OutroRegistro,
  procurar?: Procura,
): boolean {
  if (antes || !temLimites(quem)) return false
  const { empresaId, funcionarioId } = depois as unknown as Contracheque
  const ficha = outro('funcionarios', funcionarioId)
  if (!ficha || estaAoAlcance('funcionarios', quem, { id: funcionarioId, dados: ficha })) return false
  const { empresasAnteriores = [] } = ficha as Partial<Funcionario>
  const daEmpresa: Filtro[] = [
    ['funcionarioId', '==', funcionarioId],
    ['empresaId', '==', empresaId],
  ]
  const trabalhouLa =
    !!empresaId &&
    (empresasAnteriores.some(anterior => anterior.empresaId === empresaId) ||
      PAGAMENTOS.some(colecao => procurar?.(colecao, daEmpresa).length))
  return !trabalhouLa
}

/** A ciência e a primeira abertura são do colaborador: quem publica só as pode zerar, e com outros números. */
function publica(quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro, procurar?: Procura): boolean {
  const [antes, depois] = [mudanca.antes ?? {}, mudanca.depois ?? {}] as Partial<Contracheque>[]
  const { empresaId, competencia, tipo, funcionarioId, documento, ciencia, abertoEm } = depois!
  if (!cuidaDaFolha(quem) || ciencia || abertoEm) return false
  recusarSe(jaOViu(antes!, documento) && JA_O_VIU)
  recusarSe(
    ehDeOutraEmpresa(quem, mudanca, outro, procurar) &&
      `${documento?.pessoa?.nome || 'A pessoa'} é de outra empresa: quem cuida das duas publica este contracheque.`,
  )
  return (
    mudanca.id === idDoContracheque(empresaId, competencia, tipo, funcionarioId) &&
    origemCongelada(documento?.origem) &&
    !tomariaOLugarDoFechamento(documento, antes!.documento) &&
    conferirContracheque(documento).fecha
  )
}

export const gravaContracheque = (
  quem: Ator,
  mudanca: MudancaDeDocumento,
  outro: OutroRegistro,
  procurar?: Procura,
): boolean => publica(quem, mudanca, outro, procurar) || respondeAoProprioPapel(quem, mudanca, outro)

export function gravaConfigDeContracheques(quem: Ator, { depois }: MudancaDeDocumento): boolean {
  const modelos = depois?.modelos ?? []
  return fechaAFolha(quem) && Array.isArray(modelos) && modelos.length <= LIMITE_DE_MODELOS
}
