/*
 * Works out what needs attention in the fiscal notes: invoices without a note, rejections, notes
 * stuck waiting, certificates near expiry and invoices that differ from their note. It is pure
 * calculation over the facts received, including the current time and day. Notes are grouped by
 * invoice to find the live one, and each check yields an alert with its count. Alerts with a zero
 * count are dropped at the end.
 */
import type { Empresa } from '@/cadastro/tipos'
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { foiFaturada } from '../fatura/situacaoDaFatura'
import { dadosFiscaisDaEmpresa } from '../fiscal/dadosFiscaisDaEmpresa'
import type { Fatura, NotaFiscalServico as Nota } from '../tipos'
import { divergenciasDaNota } from './divergenciasDaNota'
import { notaViva } from './regrasDaNota'
import { MINUTOS_ATE_FICAR_PRESA, notaPresa } from './situacaoDaNota'

/**
 * The limit is inclusive: 30 days left already warns, 31 does not.
 */
const DIAS_DE_AVISO_DO_CERTIFICADO = 30

export interface AlertaDasNotas {
  /**
   * NotasFiscaisPage looks alerts up by 'sem-nota' and 'divergencia', so renaming either here must
   * be done there too.
   */
  id: 'sem-nota' | 'rejeitadas' | 'presas' | 'certificado' | 'divergencia'
  tom: 'atencao' | 'perigo'
  titulo: string
  detalhe: string
  quantidade: number
  faturaIds: string[]
  notaIds: string[]
}

interface Fatos {
  notas: readonly Nota[]
  empresas: readonly Empresa[]
  faturas: readonly Fatura[]
  desde: Dia
  agoraIso: string
  hoje: Dia
}

const porFatura = (notas: readonly Nota[]) => agruparPor(notas, ({ faturaId }) => faturaId)

/** A que teve a nota emitida fora do sistema não a espera: emitir outra dobraria o imposto. */
const esperaNota = (fatura: Fatura): boolean => foiFaturada(fatura) && !fatura.numeroNotaFiscal

export function faturasSemNota({
  notas,
  empresas,
  faturas,
  desde,
}: Pick<Fatos, 'notas' | 'empresas' | 'faturas' | 'desde'>): Fatura[] {
  const fiscais = empresas.map(empresa => [empresa.id, dadosFiscaisDaEmpresa(empresa)] as const)
  // Only companies with a provider configured issue notes here, and the map keeps their fiscal
  // data for the environment lookup below.
  const emitem = new Map(fiscais.filter(([, { provedor }]) => provedor))
  const daFatura = porFatura(notas)
  if (!emitem.size) return []
  // An invoice without a company still counts once some company issues, but then no environment is
  // passed to notaViva. One whose company has no provider is left out, as is one issued before
  // desde.
  return faturas.filter(
    fatura =>
      esperaNota(fatura) &&
      diaNoFuso(fatura.dataEmissao) >= desde &&
      (!fatura.empresaId || emitem.has(fatura.empresaId)) &&
      !notaViva(daFatura.get(fatura.id) ?? [], emitem.get(fatura.empresaId ?? '')?.ambiente).viva,
  )
}

function doCertificado({ empresas, hoje }: Fatos): AlertaDasNotas {
  const vencendo = empresas.flatMap(empresa => {
    // A company with no provider, or whose days come out null, contributes nothing. Negative days
    // mean expired: -3 reads "venceu há 3 dia(s)", while 0 still reads "vence em 0 dia(s)".
    const dias = diasEntre(hoje, diaNoFuso(empresa.certificadoFiscal?.validade))
    const avisa = dadosFiscaisDaEmpresa(empresa).provedor && dias !== null && dias <= DIAS_DE_AVISO_DO_CERTIFICADO
    return avisa ? { nome: empresa.nome || 'empresa', dias } : []
  })
  // A single expired certificate raises the whole alert to danger, even if the others are only
  // close to it.
  const venceu = vencendo.some(({ dias }) => dias < 0)
  return {
    id: 'certificado',
    tom: venceu ? 'perigo' : 'atencao',
    titulo: venceu ? 'Certificado digital VENCIDO' : 'Certificado digital vencendo',
    detalhe: vencendo
      .map(({ nome, dias }) => `${nome}: ${dias < 0 ? 'venceu há' : 'vence em'} ${Math.abs(dias)} dia(s)`)
      .join(' · '),
    quantidade: vencendo.length,
    faturaIds: [],
    notaIds: [],
  }
}

const deFaturas = (faturas: readonly Fatura[], oQue: string) => ({
  titulo: `${faturas.length} ${oQue}`,
  quantidade: faturas.length,
  faturaIds: faturas.map(({ id }) => id),
  notaIds: [],
})

/**
 * The ids follow the notes one by one, so an invoice with two of these notes appears twice in
 * faturaIds.
 */
const deNotas = (notas: readonly Nota[], oQue: string) => ({
  titulo: `${notas.length} ${oQue}`,
  quantidade: notas.length,
  faturaIds: notas.map(({ faturaId }) => faturaId),
  notaIds: notas.map(({ id }) => id),
})

export function alertasDasNotas(fatos: Fatos): AlertaDasNotas[] {
  const { notas, faturas, agoraIso } = fatos
  const daFatura = porFatura(notas)
  // Uses the grouping made above, so each question about an invoice does not go through all the
  // notes again.
  const vivaDe = (faturaId: string, ambiente?: Nota['ambiente']) =>
    notaViva(daFatura.get(faturaId) ?? [], ambiente).viva
  // Holds the invoices known not to wait for a note, whose rejections are silenced. A rejected
  // note whose invoice is not in the list received is absent from this set, so it still counts.
  const semMaisNota = new Set(faturas.filter(fatura => !esperaNota(fatura)).map(({ id }) => id))
  // Uma nota de teste não resolve a rejeição da verdadeira, nem fala por ela. Recusada a substituta, a que ela trocaria continua a valer.
  const rejeitadas = notas.filter(
    ({ situacao, faturaId, ambiente, substitui }) =>
      situacao === 'rejeitada' &&
      !substitui &&
      !semMaisNota.has(faturaId) &&
      !vivaDe(faturaId, ambiente === 'producao' ? ambiente : undefined),
  )
  // Compares with the live production note and, failing that, with the live one found without
  // naming an environment. An empty list of differences has length 0, which filter treats as
  // false.
  const diferentes = faturas.filter(
    fatura => divergenciasDaNota(fatura, vivaDe(fatura.id, 'producao') ?? vivaDe(fatura.id)).length,
  )
  const presas = notas.filter(nota => notaPresa(nota, agoraIso))
  // The order written here is the order of the returned list.
  const alertas: AlertaDasNotas[] = [
    {
      id: 'sem-nota',
      tom: 'atencao',
      ...deFaturas(faturasSemNota(fatos), 'fatura(s) emitida(s) sem nota fiscal'),
      detalhe: 'Emita em lote em Notas fiscais → Faturas sem nota (a prévia mostra antes o que falta em cada uma).',
    },
    {
      id: 'rejeitadas',
      tom: 'perigo',
      ...deNotas(rejeitadas, 'nota(s) rejeitada(s) sem nova emissão'),
      detalhe: 'Abra a nota, veja o motivo em português e corrija o que ele pede.',
    },
    {
      id: 'presas',
      tom: 'atencao',
      ...deNotas(presas, `nota(s) há mais de ${MINUTOS_ATE_FICAR_PRESA} min sem resposta da prefeitura`),
      detalhe: 'O sistema consulta sozinho a cada 10 minutos; se continuar, use "Consultar agora" na nota.',
    },
    doCertificado(fatos),
    {
      id: 'divergencia',
      tom: 'perigo',
      ...deFaturas(diferentes, 'fatura(s) diferente(s) da nota fiscal'),
      detalhe:
        'A fatura mudou (correção, crédito ou cancelamento) depois da nota. Substitua ou cancele a nota — o sistema não corrige sozinho.',
    },
  ]
  // Each alert is built even when empty, and this is what removes it. Whoever looks for one by id
  // must therefore accept not finding it.
  return alertas.filter(({ quantidade }) => quantidade > 0)
}
