/*
 * Decides who may write payslips and their config. A payslip write passes either as a publication
 * by someone who handles payroll or as the person's answer to their own paper; the config has its
 * own check.
 */
import type { MudancaDeDocumento, OutroRegistro } from '@nuvem/comum/acesso'
import { respondeAoProprioPapel } from '@/comunicacao/publicados/regrasDeGravacao'
import { cuidaDaFolha, fechaAFolha } from '@/folha/direitos'
import type { Ator } from '@/sessao/permissoes/ator'
import { conferirContracheque } from './conferir'
import { type Contracheque, idDoContracheque, LIMITE_DE_MODELOS, origemCongelada } from './contracheque'
import { tomariaOLugarDoFechamento } from './planoDePublicacao'

/** A ciência e a primeira abertura são do colaborador: quem publica só as pode zerar. */
function publica(quem: Ator, { id, antes, depois }: MudancaDeDocumento): boolean {
  // A deletion has no depois, so the fields are undefined and origemCongelada refuses it as a
  // publication.
  const { empresaId, competencia, tipo, funcionarioId, documento, ciencia, abertoEm } = (depois ??
    {}) as Partial<Contracheque>
  return (
    cuidaDaFolha(quem) &&
    !ciencia &&
    !abertoEm &&
    id === idDoContracheque(empresaId, competencia, tipo, funcionarioId) &&
    origemCongelada(documento?.origem) &&
    !tomariaOLugarDoFechamento(documento, (antes as Partial<Contracheque> | null)?.documento) &&
    conferirContracheque(documento).fecha
  )
}

export const gravaContracheque = (quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro): boolean =>
  publica(quem, mudanca) || respondeAoProprioPapel(quem, mudanca, outro)

export function gravaConfigDeContracheques(quem: Ator, { depois }: MudancaDeDocumento): boolean {
  // A missing list counts as empty. Twenty models pass, twenty-one do not, and a value that is not
  // an array is refused.
  const modelos = depois?.modelos ?? []
  return fechaAFolha(quem) && Array.isArray(modelos) && modelos.length <= LIMITE_DE_MODELOS
}
