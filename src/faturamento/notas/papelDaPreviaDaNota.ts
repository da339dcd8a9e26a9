/*
 * Lays out a draft note as a printable HTML preview marked as having no fiscal value. Small
 * functions each turn one part of the draft into a section, and `papelDaPreviaDaNota` joins them
 * in reading order and hands the result to `montarPapel`. Amounts come ready from the draft in
 * cents and are only formatted here. Sections for withholdings, IBS/CBS and pending warnings
 * disappear when there is nothing to show.
 */
import type { TributoRetido } from '@/data/base/tributosRetidos'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { destaquesDoPapel, dinheiroDoPapel, notaDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml as esc } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { colunasDeValor, linhaDeTotal, linhaDeValor } from '@/data/papel/papelFinanceiro'
import { mascaraDeCep } from '@/data/texto/cep'
import { formatarCnpj, formatarCpf } from '@/data/texto/documento'
import { percentualEmTexto } from '@/data/texto/numeros'
import { faltaAliquotaDoIss } from './opcaoPeloSimples'
import type { IbsCbsDaNota, ProblemaDaNota, RascunhoDaNota, ValoresDaNota } from './tipos'

/**
 * Used in the seal, the notice at the top, the footer and, without the dash, echoed in the window
 * title; keep that title in step when changing it.
 */
const SEM_VALOR_FISCAL = 'PRÉVIA — SEM VALOR FISCAL'

export type AvisoDaPrevia = Pick<ProblemaDaNota, 'texto' | 'comoCorrigir'>

/**
 * The lines go in as raw HTML so they can hold `<b>`; whoever calls this has to pass draft text
 * through `esc` first.
 */
const paragrafos = (titulo: string, ...linhas: string[]) =>
  secaoDoPapel(titulo, linhas.map(linha => `<p>${linha}</p>`).join(''))
/**
 * Null means the note states no rate, which differs from a rate of zero: only null becomes a dash.
 */
const taxa = (pct: number | null) => (pct === null ? '—' : percentualEmTexto(pct))

const doPrestador = ({ prestador }: RascunhoDaNota) =>
  paragrafos(
    'Prestador',
    `<b>${esc(prestador.razaoSocial)}</b> · CNPJ ${esc(formatarCnpj(prestador.cnpj))} · Inscrição municipal ${esc(prestador.inscricaoMunicipal || '—')}`,
    esc(`Município (IBGE) ${prestador.municipioIbge} · regime: ${prestador.regimeId}`),
  )

/**
 * The document is stored as digits, and `tipo` decides which mask it gets. A missing address is
 * stated in words, so the reader knows it was not left out by accident.
 */
const doTomador = ({ tomador: { razaoSocial, tipo, documento, email, endereco } }: RascunhoDaNota) =>
  paragrafos(
    'Tomador',
    `<b>${esc(razaoSocial)}</b> · ${esc(tipo === 'cpf' ? `CPF ${formatarCpf(documento)}` : `CNPJ ${formatarCnpj(documento)}`)}${email ? ` · ${esc(email)}` : ''}`,
    endereco
      ? esc(`${endereco.logradouro}, ${endereco.numero} — ${endereco.bairro} · CEP ${mascaraDeCep(endereco.cep)}`)
      : 'Sem endereço (opcional no padrão nacional).',
  )

const doServico = ({ servico }: RascunhoDaNota) =>
  paragrafos(
    'Serviço',
    `Item LC 116 <b>${esc(servico.itemLc116)}</b> · código nacional <b>${esc(servico.cTribNac)}</b> · NBS ${esc(servico.nbs || '—')}`,
    `Local da prestação (onde o ISS é devido): <b>${esc(`${servico.municipioPrestacaoNome}/${servico.ufPrestacao}`)}</b> (IBGE ${esc(servico.municipioPrestacaoIbge)})`,
    esc(servico.descricao),
  )

/**
 * A null rate has two meanings, told apart by `faltaAliquotaDoIss`. For a company in the Simples
 * it is normal: the ISS goes in the DAS. For a company outside it, the rate is still missing and
 * the cell says where to fill it in.
 */
function doIss(nota: RascunhoDaNota): string {
  const { baseIssCentavos, issPct, issCentavos, issRetido } = nota.valores
  const falta = faltaAliquotaDoIss(nota)
  // `!falta` is needed here because a missing rate is null as well; without it, a company outside
  // the Simples would be shown as `Simples Nacional`.
  const semRetencao = issPct === null && !falta ? 'Simples Nacional' : 'o prestador'
  const semAliquota = falta ? 'falta a alíquota: preencha em Configuração fiscal → Municípios' : 'no DAS'
  const numeros = [
    dinheiroDoPapel(baseIssCentavos),
    taxa(issPct),
    issPct === null ? semAliquota : dinheiroDoPapel(issCentavos),
  ]
  const colunas = ['Base', 'Alíquota', 'Valor'].map(cabecalho => ({ cabecalho, alinhamento: 'direita' as const }))
  // These cells are not escaped: they hold formatted numbers or the fixed texts above.
  const celulas = numeros.map(numero => `<td class="dir">${numero}</td>`).join('')
  // Withholding comes first: when the client retains the ISS, the client collects it, whatever the
  // rate says.
  const linha = `<tr>${celulas}<td>${issRetido ? 'o tomador (retido)' : semRetencao}</td></tr>`
  return secaoDoPapel('ISS', tabelaDoPapel([...colunas, { cabecalho: 'Quem recolhe' }], [linha]))
}

/**
 * The `Record<TributoRetido, …>` makes the compiler demand an entry for each tax the invoice can
 * withhold, so a new one cannot be forgotten on this paper. PCC opens into three rows.
 */
function retidosNaNota(valores: ValoresDaNota): [nome: string, centavos: number][] {
  const linhas: Record<TributoRetido, Record<string, number>> = {
    inss: { 'INSS (CP)': valores.inssCentavos },
    irrf: { IRRF: valores.irrfCentavos },
    pcc: { PIS: valores.pisCentavos, COFINS: valores.cofinsCentavos, CSLL: valores.csllCentavos },
    iss: { 'ISS retido pelo tomador': valores.issRetido ? valores.issCentavos : 0 },
  }
  return Object.values(linhas)
    .flatMap(linha => Object.entries(linha))
    .filter(([, centavos]) => centavos > 0)
}

function dasRetencoes(valores: ValoresDaNota): string {
  const linhas = retidosNaNota(valores).map(retido => linhaDeValor(...retido))
  // An empty string vanishes when the sections are joined, leaving no heading over an empty table.
  if (!linhas.length) return ''
  // The total is read from the draft, not summed from the rows.
  const total = linhaDeTotal('Total retido', valores.totalRetidoCentavos)
  return secaoDoPapel(
    'Retenções na fonte (iguais às da fatura)',
    tabelaDoPapel(colunasDeValor('Tributo'), [...linhas, total]),
  )
}

const doIbsCbs = (ibscbs: IbsCbsDaNota) =>
  paragrafos(
    'IBS/CBS (informativo — 2026 é ano de teste)',
    esc(`CST ${ibscbs.cst} · cClassTrib ${ibscbs.cClassTrib} · cIndOp ${ibscbs.cIndOp}`),
    [
      `CBS ${taxa(ibscbs.cbsPct)} = ${dinheiroDoPapel(ibscbs.cbsCentavos)}`,
      `IBS UF ${taxa(ibscbs.ibsUfPct)} = ${dinheiroDoPapel(ibscbs.ibsUfCentavos)}`,
      `IBS município ${taxa(ibscbs.ibsMunPct)} = ${dinheiroDoPapel(ibscbs.ibsMunCentavos)}`,
    ].join(' · '),
  )

/**
 * Both texts are escaped, since they may quote names typed by users.
 */
const dosAvisos = (avisos: readonly AvisoDaPrevia[]) =>
  secaoDoPapel(
    'O que ainda falta conferir',
    `<ul>${avisos.map(({ texto, comoCorrigir }) => `<li>${esc(texto)} <i>${esc(comoCorrigir)}</i></li>`).join('')}</ul>`,
  )

interface PreviaNoPapel {
  nota: RascunhoDaNota
  avisos: readonly AvisoDaPrevia[]
  marca: MarcaDoPapel
  emitidoEm?: unknown
}

/**
 * The order of `corpo` is the order on paper. The conditional pieces yield an empty string so that
 * `join('')` leaves no trace of them.
 */
export function papelDaPreviaDaNota({ nota, avisos, marca, emitidoEm }: PreviaNoPapel): string {
  const { valores, tomador, competencia } = nota
  return montarPapel({
    relatorio: 'nfse-previa',
    marca,
    emitidoEm,
    titulo: 'Prévia da nota fiscal de serviço',
    identificacao: `${tomador.razaoSocial} · ${mesBr(competencia)}`,
    selo: { texto: SEM_VALOR_FISCAL, cor: '#b45309' },
    tituloJanela: `Previa NFS-e ${tomador.razaoSocial} ${competencia} - SEM VALOR FISCAL`,
    rodape: `${SEM_VALOR_FISCAL}. Documento gerado para conferência interna — não substitui a NFS-e. Ambiente: ${nota.ambiente === 'producao' ? 'produção' : 'homologação'}; provedor: ${esc(nota.provedor)}.`,
    corpo: [
      notaDoPapel(
        `<b>${SEM_VALOR_FISCAL}</b> Este papel mostra o que será enviado à prefeitura. A nota fiscal só existe depois de AUTORIZADA — com número e chave de acesso.`,
        'atencao',
      ),
      destaquesDoPapel([
        { rotulo: 'Valor do serviço', valor: dinheiroDoPapel(valores.servicoCentavos) },
        { rotulo: 'Retido na fonte', valor: dinheiroDoPapel(valores.totalRetidoCentavos) },
        { rotulo: 'Líquido a receber', valor: dinheiroDoPapel(valores.liquidoCentavos) },
        { rotulo: 'Competência', valor: mesBr(competencia), apoio: `dCompet ${diaBr(nota.dataCompetencia)}` },
      ]),
      doPrestador(nota),
      doTomador(nota),
      doServico(nota),
      doIss(nota),
      dasRetencoes(valores),
      nota.ibscbs ? doIbsCbs(nota.ibscbs) : '',
      avisos.length ? dosAvisos(avisos) : '',
    ].join(''),
  })
}
