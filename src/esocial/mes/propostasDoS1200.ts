/*
 * Turns the demonstrativos of a period into one S-1200 proposal per person. Items are matched to
 * the company's rubrics, summed by code and joined by the informative item for accident leave.
 * Whatever is wrong becomes a pendency on the proposal and does not stop the run, so the user sees
 * all the problems at once. People whom vaiNoPeriodo rules out yield a notice and no proposal.
 */
import { ColetorDePendencias, type PendenciaDoEvento } from '@/cadastro/esocial/pendencia'
import { type DadosDaRubrica, nomeDaVerba } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { ultimoDiaDoMes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { soDigitos } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import { rubricasPorVerba } from '@/folha/rubricasPorVerba'
import { VERBAS_DA_FOLHA } from '@/folha/verbas'
import { fichaNoVinculoDe, matriculaNoEsocial } from '../admissao/contrato'
import { lotacoesDaEmpresa } from '../empregador/lotacao'
import { localDaCorrecao } from '../montagem/local'
import { NATUREZA_DO_ECONSIGNADO } from '../rubricas/conferirRubrica'
import { todosOsDemonstrativos, vaiNoPeriodo } from './demonstrativos'
import type { EntradaDaRemuneracao, ItemDaRemuneracao } from './montarPeriodicos'
import { type DadosDoPeriodo, type Demonstrativo, type ItemDaFolha, mesDoPeriodo, nomeDoPeriodo } from './periodo'
import { fichaAusente, type Proposta } from './proposta'
import { leitorDasRubricas } from './rubricasDoPeriodo'
import { comSalarioMaternidade, pagaAMaternidade } from './salarioMaternidade'

const NAS_RUBRICAS = localDaCorrecao.central('rubricas')
const AUXILIO_ACIDENTARIO = '9932'

/**
 * Returns the reason for refusal, or null when the rubric fits. The order matters: the later
 * checks read fields of a rubric that the first has shown to exist.
 */
function recusaDaRubrica({ verba, codRubr }: ItemDaFolha, rubrica: DadosDaRubrica | undefined, perApur: string) {
  if (!rubrica)
    return `Não há rubrica valendo em ${nomeDoPeriodo(perApur)} para "${codRubr ?? nomeDaVerba(verba)}": na aba Rubricas, toque em "Montar a partir do padrão" ou acerte a validade.`
  const aRubrica = `A rubrica ${rubrica.codRubr} (${rubrica.dscRubr})`
  if (!rubrica.natRubr) return `${aRubrica} está sem natureza.`
  const { lado } = VERBAS_DA_FOLHA[verba]
  // A provento needs tpRubr "1", and any other lado needs "2". A discount tied to a rubric of type
  // "1" is therefore refused.
  return rubrica.tpRubr === (lado === 'provento' ? '1' : '2')
    ? null
    : `${aRubrica} saiu na folha como ${lado}, e na tabela é de outro tipo.`
}

/** O leiaute não aceita a mesma rubrica duas vezes num demonstrativo. */
function itensPorRubrica(
  { itens, perApur }: Demonstrativo,
  rubricaDe: (item: ItemDaFolha) => DadosDaRubrica | undefined,
  coletor: ColetorDePendencias,
) {
  // Two items of the same rubric worth 150000 and 20000 cents leave as one item of 170000, in the
  // place of the first.
  const porCodigo = new Map<string, ItemDaRemuneracao>()
  for (const item of itens) {
    const rubrica = rubricaDe(item)
    const recusa = recusaDaRubrica(item, rubrica, perApur)
    // A refusal does not leave the item out: if the rubric exists, its amount is still added
    // below, and the blocking pendency is what marks the problem.
    if (recusa) coletor.impede(`rubrica.${item.codRubr ?? item.verba}`, recusa, NAS_RUBRICAS)
    else if (rubrica?.natRubr === NATUREZA_DO_ECONSIGNADO)
      coletor.impede(
        'S-1200.econsignado',
        `A rubrica ${rubrica.codRubr} (${rubrica.dscRubr}) é do eConsignado: o eSocial exige o contrato do empréstimo, que o sistema ainda não guarda. Quem a leva fica com o contador neste mês.`,
        NAS_RUBRICAS,
      )
    // Without a rubric there is no code to sum under; the refusal above has already recorded it.
    if (!rubrica) continue
    const { codRubr, ideTabRubr } = rubrica
    const vrRubrCentavos = item.vrRubrCentavos + (porCodigo.get(codRubr)?.vrRubrCentavos ?? 0)
    porCodigo.set(codRubr, { codRubr, ideTabRubr, vrRubrCentavos })
  }
  return [...porCodigo.values()]
}

/**
 * All four fields must match. The message in itemDoAcidente tells the user to create exactly this
 * rubric, so the two must change together.
 */
const informaOAcidente = ({ natRubr, tpRubr, codIncCP, codIncFGTS }: DadosDaRubrica) =>
  natRubr === AUXILIO_ACIDENTARIO && tpRubr === '3' && codIncCP === '00' && codIncFGTS === '11'

function itemDoAcidente(
  { nome, baseFgtsDoAcidente: vrRubrCentavos }: Demonstrativo,
  rubrica: DadosDaRubrica | undefined,
  coletor: ColetorDePendencias,
): ItemDaRemuneracao[] {
  // Undefined and zero both mean there is no base to inform, and then the missing rubric is not
  // demanded.
  if (!vrRubrCentavos) return []
  if (rubrica) return [{ codRubr: rubrica.codRubr, ideTabRubr: rubrica.ideTabRubr, vrRubrCentavos }]
  coletor.impede(
    'rubrica.acidente',
    `${nome}: o FGTS continua devido no afastamento por acidente de trabalho, e falta a rubrica que o informa. Na aba Rubricas, crie uma informativa de natureza ${AUXILIO_ACIDENTARIO}, com INSS 00 e FGTS 11, valendo neste mês.`,
    NAS_RUBRICAS,
  )
  return []
}

export function propostasDoS1200(dados: Omit<DadosDoPeriodo, 'eventos'>) {
  const { perApur, empresa, tabela, pessoas } = dados
  const rubricasDe = leitorDasRubricas(tabela, empresa.id)
  const { porCodigo, pendencias: repetidas } = rubricasPorVerba(tabela, mesDoPeriodo(perApur))
  const doAcidente = [...porCodigo.values()].find(informaOAcidente)
  const daMaternidade = [...porCodigo.values()].find(rubrica => pagaAMaternidade(rubrica, perApur))
  // The same for the whole company, so it is worked out once and spread into each input. The code
  // relies on lotacoesDaEmpresa giving at least one lotação.
  const daEmpresa = {
    cnpj: limparDocumento(empresa.cnpj),
    codLotacao: lotacoesDaEmpresa(empresa, tabela)[0]!.codigo,
    concomitante: empresa.esocial?.classTrib === '03',
  }
  const propostas: Proposta<EntradaDaRemuneracao>[] = []
  const avisos: PendenciaDoEvento[] = []
  // The closed payrolls may include the previous month's, kept because it was paid in this one;
  // its demonstrativos belong to another S-1200.
  const doPeriodo = todosOsDemonstrativos(dados).filter(demonstrativo => demonstrativo.perApur === perApur)

  for (const [funcionarioId, dela] of agruparPor(doPeriodo, demonstrativo => demonstrativo.funcionarioId)) {
    const ficha = pessoas.get(funcionarioId)
    const nome = ficha?.nome ?? dela[0]!.nome
    // Undefined when the ficha is missing, which is not the same as a refusal. The comparisons
    // with false below keep such a person in, with empty CPF and matrícula and the fichaAusente
    // pendency.
    const veredito = ficha && vaiNoPeriodo(ficha, perApur, dados.declaradas)
    const coletor = new ColetorDePendencias({ funcionarioId, empresaId: empresa.id })
    const aviso = veredito?.vai === false ? veredito.motivo : veredito?.aviso
    if (aviso) coletor.atencao('S-1200.categoria', `${nome}: ${aviso}`, localDaCorrecao.ficha(funcionarioId))
    // The reason has just gone into the collector; it moves to the general notices because there
    // will be no proposal to carry it.
    if (veredito?.vai === false) {
      avisos.push(...coletor.lista)
      continue
    }
    const cpf = soDigitos(ficha?.cpf)
    // Read from the contract in force on the last day of the period, which for "2025" is the last
    // day of December. A matrícula that cannot be found becomes an empty string.
    const matricula =
      (ficha && matriculaNoEsocial(fichaNoVinculoDe(ficha, ultimoDiaDoMes(mesDoPeriodo(perApur))))) || ''
    // Must run before the proposal is assembled: building the items fills the collector, whose
    // list is copied into pendencias further down.
    const demonstrativos = dela.map(um => ({
      ideDmDev: um.ideDmDev,
      itens: [
        ...itensPorRubrica(comSalarioMaternidade(um, daMaternidade, coletor), rubricasDe(um), coletor),
        ...itemDoAcidente(um, doAcidente, coletor),
      ],
    }))
    // The pendencies in repetidas concern the rubric table and not the person, so they are
    // repeated on each proposal.
    propostas.push({
      codigo: 'S-1200',
      competencia: perApur,
      rotulo: nome,
      referencia: { tipo: 'pessoa', funcionarioId, cpf, matricula },
      entrada: {
        ...daEmpresa,
        perApur,
        funcionarioId,
        cpf,
        matricula,
        codCateg: veredito?.categoria ?? '',
        demonstrativos,
      },
      pendencias: [
        ...dela.flatMap(um => um.pendencias),
        ...(ficha ? [] : [fichaAusente(funcionarioId, nome)]),
        ...coletor.lista,
        ...repetidas,
      ],
    })
  }
  return { propostas, avisos }
}
