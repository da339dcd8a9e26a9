/*
 * Makes the example payslips of the demonstration, along with the adhesions and portal brands that
 * go with them. Payroll headers are joined to their lines, each payroll goes alone through
 * contrachequesCongelados, and what tallies becomes a published record. Adhesions are drawn from
 * those records, so they can only be built afterwards. Opening and acknowledgement follow from the
 * payslip's position, the closing time and hoje, with no random draw.
 */
import { createHash } from 'node:crypto'
import { Instante } from '@nuvem/comum/valores'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import {
  type AdesaoAoContracheque,
  COLECAO_ADESOES_CONTRACHEQUE,
  VERSAO_DO_TERMO_DE_ADESAO,
} from '@/comunicacao/publicados/adesao'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { comAsLinhas, type RegistroDe } from '../calculo/registrosDaFolha'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS } from '../folhaFechada'
import { jsonCanonico } from './assinaturas'
import type { ItemDaCentral } from './central/itemDaCentral'
import {
  COLECAO_CONTRACHEQUES,
  COLECAO_PORTAL_MARCAS,
  type Contracheque,
  idDoContracheque,
  type MarcaDoPortal,
  semLogoDaEmpresa,
} from './contracheque'
import { contrachequesCongelados } from './contrachequesCongelados'

const UMA_HORA = 3_600_000

/**
 * The person who enters the portal must get the uid given in QUEM_ENTRA, or the ciência and the
 * adhesion would belong to another account; the others get a made-up one.
 */
const contaNoPortal = (funcionarioId: string): string =>
  funcionarioId === QUEM_ENTRA.portal.funcionarioId ? QUEM_ENTRA.portal.uid : `exemplo-${funcionarioId}`

/** Publicado logo depois do fechamento; dois em cada três já foram abertos, e um deles tem ciência. */
function publicado(item: ItemDaCentral, posicao: number, folha: CabecalhoDaFolha, hoje: Dia): Contracheque {
  const { fechadaEm, fechadaPor } = folha
  const { funcionarioId, empresaId } = item
  const semLogo = semLogoDaEmpresa(item.contracheque)
  const { competencia, tipo } = semLogo
  const horasDepois = (horas: number) => Instante.deMillis(Date.parse(fechadaEm) + horas * UMA_HORA)
  // The hash is taken from semLogo, the same object stored as documento, and ciencia repeats it.
  // Hashing the version with the logo would leave hash and document out of step.
  const hash = createHash('sha256').update(jsonCanonico(semLogo)).digest('hex')
  // Between 2 and 49 hours after the closing, hence later than publicadoEm, which is at 1 hour.
  // Position 50 gives 50 % 48 = 2, so 4 hours, and 50 % 3 = 2, so it also gets a ciência once that
  // day is past.
  const lidoEm = horasDepois(2 + (posicao % 48))
  // Positions divisible by three stay unopened, and so does one whose reading would fall today or
  // later.
  const abertoEm = posicao % 3 && diaNoFuso(lidoEm.toMillis()) < hoje ? lidoEm : null
  return {
    funcionarioId,
    empresaId,
    competencia,
    tipo,
    hash,
    documento: semLogo,
    publicadoPor: fechadaPor,
    id: idDoContracheque(empresaId, competencia, tipo, funcionarioId),
    publicadoEm: horasDepois(1),
    abertoEm,
    ciencia: abertoEm && posicao % 3 === 2 ? { uid: contaNoPortal(funcionarioId), em: abertoEm, hash } : null,
  }
}

/** Uma por pessoa, da primeira vez em que ela deu ciência. */
function adesoesDe(contracheques: readonly Contracheque[]): AdesaoAoContracheque[] {
  const porPessoa = new Map<string, AdesaoAoContracheque>()
  // No dates are compared: the first ciência in the order received wins, and that order comes from
  // folhas.
  for (const { funcionarioId, ciencia } of contracheques) {
    if (!ciencia || porPessoa.has(funcionarioId)) continue
    const { uid, em } = ciencia
    porPessoa.set(funcionarioId, { id: uid, uid, funcionarioId, em, versao: VERSAO_DO_TERMO_DE_ADESAO })
  }
  return [...porPessoa.values()]
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['folha/fechamento', 'convencoes/rubricas'],
  gerar(hoje, acervo) {
    const fichas = acervo<Funcionario>('funcionarios')
    const empresas = acervo<Empresa>('empresas')
    const rubricas = acervo<RubricaDaEmpresa>('esocial_tabelas')
    const folhas = comAsLinhas(
      acervo<CabecalhoDaFolha>(FOLHA_COM_LINHAS.colecao),
      acervo<RegistroDe['linhasDoMes']>(FOLHA_COM_LINHAS.linhas),
    )
    // The index is counted after the filter and restarts in each payroll, so the first payslip by
    // name in each one is left unopened.
    const contracheques = folhas.flatMap(folha =>
      contrachequesCongelados({ fechamentos: [folha], competencia: folha.competencia, fichas, empresas, rubricas })
        .itens.filter(({ naoFecha }) => !naoFecha)
        .map((item, i) => publicado(item, i, folha, hoje)),
    )
    const marcas = empresas
      .filter(({ id }) => folhas.some(({ empresaId }) => empresaId === id))
      .map(({ id, nome, logoDataUrl = null, cor = null }): MarcaDoPortal => ({ id, nome, logoDataUrl, cor }))
    return [
      ...contracheques.map(contracheque => documento(COLECAO_CONTRACHEQUES, contracheque)),
      ...adesoesDe(contracheques).map(adesao => documento(COLECAO_ADESOES_CONTRACHEQUE, adesao)),
      ...marcas.map(marca => documento(COLECAO_PORTAL_MARCAS, marca)),
    ]
  },
}
