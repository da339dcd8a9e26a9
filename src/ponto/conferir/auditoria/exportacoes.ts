/*
 * Turns an audit into files to download and notices to show, without touching the screen. The
 * punch list and the hours summary become CSV, and the AFD is generated by company and by device.
 * All three start from the punches of the period that pass the filters, but the summary also uses
 * the margin around the period, and the AFD looks again at the unfiltered reading to find devices
 * shared between companies. A case that cannot be exported returns no files and an error notice
 * instead of throwing.
 */
import type { Periodo } from '@/data/calendario/dias'
import { diaBr, duracaoEmHoras, horaComSegundos } from '@/data/calendario/textos'
import { BOM_UTF8, celulaCsv, type LinhaDeCsv } from '@/data/csv/csv'
import { compararTexto, pluralizar, soDigitos } from '@/data/texto/basico'
import { comVirgula } from '@/data/texto/numeros'
import type { TipoDoToast } from '@/data/ui/avisos/toasts'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { diaDaBatida, resumirDias } from '@/escalas/batidas/turnosDeBatidas'
import { aparelhosComVariasEmpresas, empresaDaBatida, gerarArquivosAfd, vaiNoArquivo } from '../../afd/arquivosAfd'
import type { Ponto } from '../../tipos'
import { opcoesDaPessoa } from './jornadas'
import {
  type Cadastros,
  empregadorDaMarcacao,
  type FiltrosDaAuditoria,
  passaNosFiltros,
  quemBateu,
  textoDaConfianca,
} from './marcacoes'

/**
 * Everything an export needs travels together, so the files come from the same reading, filters
 * and period that the screen shows.
 */
export interface Auditoria {
  periodo: Periodo
  filtros: FiltrosDaAuditoria
  cadastros: Cadastros
  /** Tudo o que a tela leu: sem filtros, e com a margem de antes e de depois do período. */
  lidas: readonly Ponto[]
  /** O acesso de quem lê esconde as outras empresas, ou as batidas dos outros postos. */
  limites?: { empresas?: boolean; postos?: boolean }
}

/** O que baixar e o que dizer; uma recusa é só o aviso. */
export interface Exportacao {
  arquivos: { nome: string; conteudo: string; tipo: string }[]
  avisos: [texto: string, tipo: TipoDoToast][]
}

/**
 * The empty file list is what tells a refusal from a success with warnings, which carries both.
 */
const recusa = (texto: string): Exportacao => ({ arquivos: [], avisos: [[texto, 'error']] })

/**
 * Both ends are included, and the comparison is on the day of the punch, not on its UTC instant:
 * 2026-03-11T03:00Z is already outside a period that ends on 2026-03-10. The result is a new
 * array, so sorting it leaves the read list untouched.
 */
const noPeriodo = (pontos: readonly Ponto[], { de, ate }: Periodo): Ponto[] =>
  pontos.filter(ponto => diaDaBatida(ponto) >= de && diaDaBatida(ponto) <= ate)

/**
 * Keeps the margin, because it does not look at the period. The summary depends on that to find
 * the other half of a night shift.
 */
const filtradas = ({ lidas, filtros, cadastros }: Auditoria): Ponto[] =>
  lidas.filter(ponto => passaNosFiltros(ponto, filtros, cadastros))

/** As do período que passam nos filtros, da mais nova para trás. */
export const marcacoesListadas = (auditoria: Auditoria): Ponto[] =>
  noPeriodo(filtradas(auditoria), auditoria.periodo).sort((a, b) => (a.data < b.data ? 1 : -1))

/** Cabeçalho sem aspas e linhas com LF: é assim que os leitores destes arquivos os esperam. */
function csvDaAuditoria(linhas: readonly LinhaDeCsv[], nome: string, { de, ate }: Periodo) {
  // Cells follow the order of the object's keys, so each row must be built with the same keys in
  // the same order as the first.
  const corpo = linhas.map(linha => Object.values(linha).map(celulaCsv).join(';'))
  // The header is taken from the first row, so the list cannot be empty; both callers refuse
  // before getting here. The BOM marks the text as UTF-8.
  const conteudo = BOM_UTF8 + [Object.keys(linhas[0]!).join(';'), ...corpo].join('\n')
  // For the single day of the tests this gives Marcacoes_2026-03-10_a_2026-03-10.csv.
  return { nome: `${nome}_${de}_a_${ate}.csv`, conteudo, tipo: 'text/csv' }
}

/**
 * The order of these properties is the order of the columns in the file, and their names are its
 * header: renaming or moving one changes the format. The employer is worked out for the punch, so
 * someone who has transferred may show a different company from row to row, and a missing record
 * leaves the cells undefined.
 */
function linhaDaMarcacao(ponto: Ponto, cadastros: Cadastros): LinhaDeCsv {
  const pessoa = cadastros.pessoas.get(ponto.funcionarioId)
  return {
    NSR: ponto.nsr,
    DataHora: `${diaBr(ponto.data)}, ${horaComSegundos(ponto.data)}`,
    Colaborador: quemBateu(ponto, cadastros),
    Matricula: pessoa?.matricula,
    CPF: pessoa?.cpf,
    PIS: pessoa?.pis,
    Empresa: empregadorDaMarcacao(ponto, cadastros)?.nome,
    Tipo: ponto.tipo,
    Metodo: ponto.metodo,
    Confianca: textoDaConfianca(ponto),
    AntiFraude: ponto.liveness ? 'Sim' : 'Não',
    GPS: ponto.geolocalizacao,
    DistanciaM: ponto.distanciaM,
    ForaDaEscala: ponto.foraDaEscala ? 'SIM' : '',
    Latitude: comVirgula(ponto.geo?.lat),
    Longitude: comVirgula(ponto.geo?.lng),
    Cliente: ponto.clienteNome,
    Dispositivo: ponto.dispositivoNome,
    Hash: ponto.hash,
  }
}

/**
 * Exports the same list, in the same order, that the table starts from, before any sorting done on
 * screen.
 */
export function exportarMarcacoes(auditoria: Auditoria): Exportacao {
  const linhas = marcacoesListadas(auditoria).map(ponto => linhaDaMarcacao(ponto, auditoria.cadastros))
  if (!linhas.length) return recusa('Não há marcações neste período e filtro para exportar.')
  return { arquivos: [csvDaAuditoria(linhas, 'Marcacoes', auditoria.periodo)], avisos: [] }
}

const RESUMO_FILTRADO =
  'Atenção: há filtro de tipo, forma, local ou aparelho ligado — o resumo soma só as batidas filtradas e pode fechar jornadas pela metade.'

/**
 * People come from the punches inside the period, but their days are summed from the list with the
 * margin and then cut by starting day. For a period of 10 March only, 22:00 to 06:00 of the 11th
 * counts 8 hours, and a night begun on the 9th counts none.
 */
export function exportarResumoDeHoras(auditoria: Auditoria): Exportacao {
  const { periodo, filtros, cadastros } = auditoria
  // Com a margem: a noite que começa no último dia conta inteira, e a que acaba no primeiro não conta.
  const comMargem = porPessoa(filtradas(auditoria))
  // The lookup in comMargem cannot miss, since the punches of the period are a subset of the
  // filtered ones. Marcacoes counts only those inside the period, so a night that ends after it
  // shows one punch and its full hours.
  const linhas = [...porPessoa(marcacoesListadas(auditoria))].map(([id, dela]) => {
    const pessoa = cadastros.pessoas.get(id)
    const dias = resumirDias(comMargem.get(id)!, opcoesDaPessoa(id, cadastros, periodo)).filter(
      ({ data }) => data >= periodo.de && data <= periodo.ate,
    )
    return {
      Colaborador: pessoa?.nome || 'Colaborador',
      Matricula: pessoa?.matricula,
      Cargo: pessoa?.cargo,
      Marcacoes: dela.length,
      DiasComRegistro: dias.length,
      HorasTrabalhadas: duracaoEmHoras(dias.reduce((soma, { trabalhadoMin }) => soma + trabalhadoMin, 0)),
    }
  })
  if (!linhas.length) return recusa('Não há marcações neste período e filtro para resumir.')
  linhas.sort((a, b) => compararTexto(a.Colaborador, b.Colaborador))
  // These filters can keep an entry and drop its exit, which spoils the sum, so the file still
  // comes out but with a warning. A person filter is not listed because it keeps or drops all the
  // punches of someone together.
  const partido = filtros.tipo || filtros.forma || filtros.local || filtros.aparelho
  return {
    arquivos: [csvDaAuditoria(linhas, 'Resumo_Horas', periodo)],
    avisos: partido ? [[RESUMO_FILTRADO, 'error']] : [],
  }
}

const avisoDosSaltos = (relogios: number): string =>
  `${relogios === 1 ? 'Um relógio registrou' : `${relogios} relógios registraram`} pessoas de mais de uma empresa do grupo. A numeração (NSR) é do aparelho, então o arquivo desta empresa pula os números das batidas da outra — é esperado, não é batida faltando. Guarde também o AFD da outra empresa do mesmo período.`

export const SO_ALGUNS_POSTOS =
  'O seu acesso é limitado a alguns postos: as listas, o resumo de horas e o AFD saem sem as batidas feitas nos outros. Para a fiscalização, peça o AFD a quem vê todos.'

const SO_ALGUMAS_EMPRESAS =
  'O seu acesso é limitado a algumas empresas: as batidas de quem já passou a outra não estão neste arquivo. Para a fiscalização, peça o AFD a quem vê todas.'

const AFD_FILTRADO =
  'Atenção: há filtro de pessoa, posto, tipo, forma ou local ligado — o AFD saiu só com as batidas filtradas. Para a fiscalização, limpe os filtros e baixe de novo.'

/**
 * Caps the names, not the count: with five people the notice says five, names three and ends with
 * an ellipsis.
 */
const NOMES_NO_AVISO = 3

/**
 * Counts people, while the notices that call it count punches. Two punches by Caio give two
 * punches left out and one person without a company. The first punch of each group is enough to
 * find the name.
 */
function quemEstaSem(oQue: string, marcacoes: readonly Ponto[], cadastros: Cadastros): string {
  const nomes = [...porPessoa(marcacoes).values()].map(([ponto]) => quemBateu(ponto!, cadastros))
  const quem = nomes.slice(0, NOMES_NO_AVISO).join(', ') + (nomes.length > NOMES_NO_AVISO ? '…' : '')
  return `${pluralizar(nomes.length, 'pessoa está', 'pessoas estão')} sem ${oQue} na ficha (${quem})`
}

const avisoDosSemEmpresa = (marcacoes: readonly Ponto[], cadastros: Cadastros): string =>
  `${pluralizar(marcacoes.length, 'marcação ficou', 'marcações ficaram')} fora do AFD: ${quemEstaSem('empresa', marcacoes, cadastros)}. Diga na ficha qual é a empresa e baixe de novo.`

const avisoDosSemPis = (marcacoes: readonly Ponto[], cadastros: Cadastros): string =>
  `${pluralizar(marcacoes.length, 'marcação saiu', 'marcações saíram')} no AFD com o PIS zerado: ${quemEstaSem('PIS', marcacoes, cadastros)}. Preencha-o e baixe de novo.`

/**
 * Settles the company first, then the punches that belong to it, and only then generates the
 * files, one per device. Refusals end the function early; the remaining problems become notices
 * beside the files. The notices run in a fixed order: no company, no PIS, filters, limited access,
 * gaps in the numbering and the number of files.
 */
export function exportarAfd(auditoria: Auditoria): Exportacao {
  const { periodo, filtros, lidas, limites } = auditoria
  const { empresas, pessoas } = auditoria.cadastros
  if (!empresas.size)
    return recusa('Cadastre a empresa em Administração → Empresas do Grupo: o AFD leva o CNPJ dela no cabeçalho.')
  // Without a filter, a company is assumed only when it is the sole one on record. With two or
  // more this gives false, and an id that is not on record gives undefined; both end in the
  // refusal below.
  const empresa = filtros.empresa ? empresas.get(filtros.empresa) : empresas.size === 1 && [...empresas.values()][0]
  if (!empresa) return recusa('Escolha a empresa no filtro acima — o AFD sai com o CNPJ dela, e o arquivo é fiscal.')
  const marcacoes = marcacoesListadas(auditoria)
  // One company in view does not prove that everyone belongs to it: a device may hold punches of
  // people registered under a company absent from the list. In that case the choice must be made
  // explicitly, even when there is a single option.
  if (!filtros.empresa && aparelhosComVariasEmpresas(marcacoes, pessoas).length)
    return recusa(
      'Este período tem relógio com pessoas de mais de uma empresa do grupo. Escolha a empresa no filtro acima: o AFD sai por empresa, com o CNPJ de cada uma.',
    )
  // Quem não tem empresa passa no filtro de todas: num grupo, seria declarado ao fisco como empregado de cada uma.
  const ehAUnica = empresas.size === 1 && !limites?.empresas
  // When the company is truly the only one, people without a company on record count as hers. With
  // more companies, or access limited to some, the company of the punch must match, judged at the
  // time of the punch and not by today's record.
  const ehDela = (ponto: Ponto) => ehAUnica || empresaDaBatida(ponto, pessoas) === empresa.id
  const dela = marcacoes.filter(ehDela)
  const arquivos = gerarArquivosAfd(dela, pessoas, empresa, periodo.de, periodo.ate)
  // Only punches that would enter the file are reported as left out; one without an NSR would not
  // have been there anyway. They turn into a notice even when some files are generated.
  const deFora = marcacoes.filter(ponto => vaiNoArquivo(ponto) && !ehDela(ponto))
  const avisos: Exportacao['avisos'] = deFora.length ? [[avisoDosSemEmpresa(deFora, auditoria.cadastros), 'error']] : []
  // If everything was left out for lack of a company, that notice explains the empty result better
  // than the general refusal does.
  if (!arquivos.length)
    return deFora.length
      ? { arquivos: [], avisos }
      : recusa('Nenhuma marcação com NSR no período — não há AFD para gerar.')

  // The PIS is reduced to digits and read as a number, so 000.00000.00-0 becomes 0 and counts as
  // missing. These punches stay in the file, and the notice names whose record needs filling in.
  const semPis = dela.filter(ponto => vaiNoArquivo(ponto) && !Number(soDigitos(pessoas.get(ponto.funcionarioId)?.pis)))
  if (semPis.length) avisos.push([avisoDosSemPis(semPis, auditoria.cadastros), 'error'])
  const comArquivo = new Set(arquivos.map(({ dispositivoId }) => dispositivoId))
  // Starts from the unfiltered reading, since the company filter has already removed the other
  // company's people and the sharing would go unseen. Devices without a generated file are
  // dropped: with r1 shared and r2 not, two files come out but the notice speaks of one device.
  const divididos = aparelhosComVariasEmpresas(noPeriodo(lidas, periodo), pessoas).filter(({ dispositivoId }) =>
    comArquivo.has(dispositivoId),
  )
  // The device filter is not here because each file covers one device, so choosing one still gives
  // its whole file. The company is not here either, since the AFD is always issued for one.
  if (filtros.pessoa || filtros.posto || filtros.tipo || filtros.forma || filtros.local)
    avisos.push([AFD_FILTRADO, 'error'])
  if (limites?.empresas) avisos.push([SO_ALGUMAS_EMPRESAS, 'error'])
  if (limites?.postos) avisos.push([SO_ALGUNS_POSTOS, 'error'])
  if (divididos.length) avisos.push([avisoDosSaltos(divididos.length), 'error'])
  // Compared with the other notices this one is a success, as several files are the normal result
  // for several devices.
  if (arquivos.length > 1)
    avisos.push([
      `${arquivos.length} arquivos: um por relógio. O NSR é sequencial por aparelho — juntar tudo num arquivo só repetiria o número.`,
      'success',
    ])
  return {
    arquivos: arquivos.map(({ nomeArquivo: nome, conteudo }) => ({ nome, conteudo, tipo: 'text/plain' })),
    avisos,
  }
}
