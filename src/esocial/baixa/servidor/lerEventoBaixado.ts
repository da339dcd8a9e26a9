/*
 * Turns one downloaded file into the fields to be merged into its listed event. The root element's
 * name is looked up in the catalogue to find the event code, and the code picks a reader that
 * extracts typed data. The admission and change readers share the same worker and contract
 * extraction, so equal fields come out in the same shape. An event without a reader yields only
 * 'sem_uso'.
 */
import { CATALOGO_DE_EVENTOS } from '@/cadastro/esocial/catalogoDeEventos'
import { paraISO } from '@/data/calendario/fuso'
import { filhosDe, type NoDoXml, primeiroNo, somaDosNos, textoDoNo, todosOsNos } from '@/data/servidor/governo/lerXml'
import type { ContratoNoGoverno, DadosBaixados, EventoBaixado, TrabalhadorNoGoverno } from '../tipos'

type No = NoDoXml | undefined

/**
 * Missing and empty elements both become undefined, so callers need not tell them apart.
 */
const texto = (no: No, nome: string) => textoDoNo(no, nome) || undefined
const textos = <N extends string>(no: No, ...nomes: N[]) =>
  Object.fromEntries(nomes.map(nome => [nome, texto(no, nome)])) as Partial<Record<N, string>>
const sim = (no: No, nome: string) => textoDoNo(no, nome) === 'S'

/** O governo escreve a hora de Brasília sem dizer o fuso. */
export const instanteDoGoverno = (escrito: string): string =>
  escrito && paraISO(new Date(/Z$|[+-]\d\d:\d\d$/.test(escrito) ? escrito : `${escrito}-03:00`))

const TIPOS_DE_LOGRADOURO: Partial<Record<string, string>> = {
  R: 'RUA',
  AV: 'AVENIDA',
  AL: 'ALAMEDA',
  TV: 'TRAVESSA',
  EST: 'ESTRADA',
  ROD: 'RODOVIA',
  PC: 'PRAÇA',
}

function logradouroDe(endereco: NoDoXml): string {
  // An unknown type code gives undefined, and the street name is then returned as written.
  const tipo = TIPOS_DE_LOGRADOURO[textoDoNo(endereco, 'tpLograd')]
  const nome = textoDoNo(endereco, 'dscLograd')
  if (!tipo || nome.toUpperCase().startsWith(`${tipo} `)) return nome
  // The prefix follows the case of the name: AV with "Paulista" gives "Avenida Paulista", and with
  // "PAULISTA" gives "AVENIDA PAULISTA". A name already starting with "Avenida " was returned
  // above, so the type is not doubled.
  return `${/\p{Ll}/u.test(nome) ? tipo[0] + tipo.slice(1).toLowerCase() : tipo} ${nome}`
}

function trabalhadorDe(evento: NoDoXml): TrabalhadorNoGoverno {
  const endereco = primeiroNo(evento, 'brasil')
  const deficiencia = primeiroNo(evento, 'infoDeficiencia')
  const dependentes = todosOsNos(evento, 'dependente')
  return {
    nome: texto(evento, 'nmTrab'),
    ...textos(evento, 'nmSoc', 'sexo', 'racaCor', 'estCiv', 'grauInstr', 'paisNac'),
    // Fora deste grupo, `dtNascto` é a de um dependente.
    ...textos(primeiroNo(evento, 'nascimento'), 'dtNascto', 'paisNascto'),
    endereco: endereco && {
      ...textos(endereco, 'complemento', 'bairro', 'cep', 'codMunic', 'uf'),
      logradouro: logradouroDe(endereco),
      numero: texto(endereco, 'nrLograd'),
    },
    deficiencia: deficiencia && {
      fisica: sim(deficiencia, 'defFisica'),
      visual: sim(deficiencia, 'defVisual'),
      auditiva: sim(deficiencia, 'defAuditiva'),
      mental: sim(deficiencia, 'defMental'),
      intelectual: sim(deficiencia, 'defIntelectual'),
      reabilitado: sim(deficiencia, 'reabReadap'),
      observacao: textoDoNo(deficiencia, 'observacao'),
    },
    dependentes: dependentes.map(no => ({
      nome: textoDoNo(no, 'nmDep'),
      tpDep: textoDoNo(no, 'tpDep'),
      dtNascto: textoDoNo(no, 'dtNascto'),
      cpf: texto(no, 'cpfDep'),
    })),
    dependentesIrrf: dependentes.filter(no => sim(no, 'depIRRF')).length,
  }
}

const POR_MES = '5'

function termosDe(evento: NoDoXml) {
  const horario = primeiroNo(evento, 'horContratual')
  // The salary is kept only when its unit is `POR_MES`; another unit, or a sum of zero, leaves it
  // undefined. `horNoturno` keeps three states: absent is undefined, 'S' is true, anything else is
  // false.
  const contrato: ContratoNoGoverno = {
    cargo: texto(evento, 'nmCargo'),
    categoria: texto(evento, 'codCateg'),
    salarioCentavos: (textoDoNo(evento, 'undSalFixo') === POR_MES && somaDosNos([evento], 'vrSalFx')) || undefined,
    jornada: horario && {
      ...textos(horario, 'tpJornada', 'tmpParc', 'dscJorn'),
      qtdHrsSem: Number(texto(horario, 'qtdHrsSem')) || undefined,
      horNoturno: texto(horario, 'horNoturno') ? sim(horario, 'horNoturno') : undefined,
    },
  }
  return {
    contrato,
    dtBase: Number(texto(evento, 'dtBase')) || undefined,
    ...textos(evento, 'matricula', 'cnpjSindCategProf'),
  }
}

function admissaoDe(evento: NoDoXml): DadosBaixados {
  // `nrInsc` is read inside this group because the event also carries the employer's own `nrInsc`.
  const anterior = primeiroNo(evento, 'sucessaoVinc')
  const sucessao = anterior && { cnpjAnterior: texto(anterior, 'nrInsc'), ...textos(anterior, 'matricAnt', 'dtTransf') }
  const v = { ...termosDe(evento), ...textos(evento, 'dtAdm', 'cadIni'), trabalhador: trabalhadorDe(evento), sucessao }
  return { tipo: 'admissao', v }
}

function rubricaDe(evento: NoDoXml): DadosBaixados {
  // `operacao` comes from an element's name, not its text: the first child of `infoRubrica` is
  // itself the operation, such as `inclusao`.
  const v = {
    ...textos(evento, 'ideTabRubr', 'codRubr', 'iniValid', 'dscRubr', 'natRubr', 'tpRubr'),
    ...textos(evento, 'codIncCP', 'codIncIRRF', 'codIncFGTS'),
    operacao: filhosDe(primeiroNo(evento, 'infoRubrica'))[0]?.localName ?? undefined,
  }
  return { tipo: 'rubrica', v }
}

/**
 * The same matrícula can appear several times in one remuneration; the Set keeps each once, in
 * order of appearance.
 */
const matriculasDe = (evento: NoDoXml) => [...new Set(todosOsNos(evento, 'matricula').map(no => no.textContent ?? ''))]

/**
 * Adding a code here is what makes an event useful: codes left out end as 'sem_uso'. Each reader's
 * `tipo` must match its `v`, as `DadosBaixados` ties the two.
 */
const LEITORES: Partial<Record<string, (evento: NoDoXml) => DadosBaixados>> = {
  'S-1010': rubricaDe,
  'S-1200': e => ({ tipo: 'remuneracao', v: { ...textos(e, 'perApur'), matriculas: matriculasDe(e) } }),
  'S-2200': admissaoDe,
  'S-2205': e => ({ tipo: 'alteracaoCadastral', v: { ...textos(e, 'dtAlteracao'), trabalhador: trabalhadorDe(e) } }),
  'S-2206': e => ({ tipo: 'alteracaoContratual', v: { ...textos(e, 'dtAlteracao'), ...termosDe(e) } }),
  'S-2299': e => ({ tipo: 'desligamento', v: textos(e, 'dtDeslig', 'mtvDeslig', 'matricula') }),
  'S-3000': e => ({ tipo: 'exclusao', v: textos(e, 'nrRecEvt') }),
}

/** O Id traz o momento em que o evento foi gerado: serve de ordem quando o recibo não diz quando chegou. */
const momentoDoId = (id: string) =>
  id.slice(17, 31).replace(/^(\d{4})(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)$/, '$1-$2-$3T$4:$5:$6')

/** O que um `arquivo` da resposta acrescenta ao evento listado. */
export function lerEventoBaixado(arquivo: NoDoXml, idEvento: string): Partial<EventoBaixado> {
  const [evento] = filhosDe(primeiroNo(primeiroNo(arquivo, 'evt'), 'eSocial'))
  // No match leaves the code empty, which has no reader, so an unknown root element also falls
  // into 'sem_uso'.
  const [codigo = ''] = Object.entries(CATALOGO_DE_EVENTOS).find(([, { raiz }]) => raiz === evento?.localName) ?? []
  const dados = evento && LEITORES[codigo]?.(evento)
  if (!dados) return { situacao: 'sem_uso' }
  // When the receipt has no reception time, the digits in the Id stand in: 20240305101500 becomes
  // 2024-03-05T10:15:00 and, having no zone, is read as Brasília time.
  return {
    situacao: 'baixado',
    codigo,
    dados,
    cpf: texto(evento, 'cpfTrab'),
    retifica: texto(primeiroNo(evento, 'ideEvento'), 'nrRecibo'),
    dhRecepcao: instanteDoGoverno(textoDoNo(primeiroNo(arquivo, 'rec'), 'dhRecepcao') || momentoDoId(idEvento)),
  }
}
