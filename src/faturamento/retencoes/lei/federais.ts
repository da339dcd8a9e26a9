/*
 * Answers, for one nota, whether IRRF, CSLL/COFINS/PIS or the single withholding of a federal body
 * applies, and how much it is. Each calculation first discards the tomadores outside its reach,
 * then reads the rate from the Base for the date of the fact, checks the exemptions, rounds, and
 * compares with the minimum where one applies. Any step may end it with a "no" or a pending
 * matter, so the order decides which reason the user sees. The ordinary taxes and the federal one
 * exclude each other by the type of tomador and share the reading of the CSLL/COFINS/PIS rates.
 */
import { falhaDaBase, type PendenciaDaBase, respostaNao } from '@/data/base/consulta'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { aplicarAliquota, taxaEmTexto } from '@/data/texto/numeros'
import { naturezasIrrf, valorDaLista } from '../../fatura/fatos'
import { chavesDoOrgaoFederal } from '../parametrosLegais'
import { ARITMETICA_DO_MODO, modoDeArredondamento, partesDoPcc, somaDasPartes } from './arredondamento'
import type { FatosDaNota } from './fatosDaNota'
import {
  brutoInvalido,
  comoNumero,
  contaNaoFechou,
  decideOContador,
  faltaNoCadastro,
  type LeiDoFato,
  leiDoFato,
  type PartesDoPcc,
  prestadorDoSimples,
  type RespostaDaLei,
  SEM_REGIME,
  semBrutoOuTomador,
} from './respostas'

const estadoOuMunicipio = ({ tomador: { tipo } }: FatosDaNota) =>
  tipo === 'orgao_estadual' || tipo === 'orgao_municipal'
/**
 * Both are required: the contract provides for material and also states it separately.
 */
const materialNoContrato = ({ baseInss }: FatosDaNota) =>
  !!baseInss?.preveMaterial && baseInss.contratoDiscriminaMaterial

function chaveDoIrrf(fatos: FatosDaNota): string {
  if (estadoOuMunicipio(fatos)) return 'retencao.orgao_estadual_municipal.ir_vigilancia_limpeza_mo'
  return fatos.servico.naturezaIrrf === 'profissional'
    ? 'retencao.irrf.aliquota_servicos_profissionais'
    : 'retencao.irrf.aliquota_vigilancia_limpeza_mo'
}

/**
 * Covers only what can be settled without consulting the Base; null means that the calculation
 * goes on.
 */
function irrfForaDaConta(fatos: FatosDaNota): RespostaDaLei | null {
  if (fatos.tomador.tipo === 'pessoa_fisica')
    return respostaNao('pessoa física não retém o IRRF de serviço de pessoa jurídica (RIR, art. 716)')
  if (fatos.tomador.tipo === 'orgao_federal')
    return respostaNao('o órgão federal faz a retenção única da IN 1.234, que substitui o IRRF')
  const natureza = fatos.servico.naturezaIrrf ?? 'vigilancia_limpeza_mo'
  return valorDaLista(naturezasIrrf, natureza)
    ? null
    : faltaNoCadastro(`natureza do serviço para o IRRF "${natureza}" desconhecida`)
}

/**
 * The regime comes first because the Simples exemption cannot be judged without it. Null means
 * that no exception was found.
 */
function excecaoDoIrrf(fatos: FatosDaNota, lei: LeiDoFato): RespostaDaLei | null {
  if (!fatos.prestador.regime) return SEM_REGIME
  if (prestadorDoSimples(fatos))
    return lei.dispensa(
      'retencao.irrf.quem_nao_sofre',
      'Simples e o IRRF',
      'empresa do Simples Nacional não sofre o IRRF sobre estes serviços (IN SRF 765/2007, art. 1º)',
    )
  if (fatos.tomador.tipo === 'condominio')
    return lei.dispensa(
      'retencao.irrf.condominio_nao_retem',
      'condomínio e o IRRF',
      'condomínio não retém o IRRF (Solução de Consulta Cosit 17/2017)',
    )
  return estadoOuMunicipio(fatos) && materialNoContrato(fatos)
    ? decideOContador(
        'estado/município com material discriminado: a coluna da IN 1.234 é outra (a Base ainda não tem a chave) — confirme com o contador',
      )
    : null
}

export function irrfPelaLei(fatos: FatosDaNota, fonte?: BaseParaCalculo): RespostaDaLei {
  const fora = semBrutoOuTomador(fatos) ?? irrfForaDaConta(fatos)
  if (fora) return fora
  const lei = leiDoFato(chaveDoIrrf(fatos), fatos, fonte)
  const aliquota = comoNumero(lei.dia ? 'alíquota do IRRF' : 'IRRF', lei.resposta)
  // A missing rate is reported before any exemption is examined, unlike in the federal
  // withholding, where a company of the Simples can be exempted without it.
  if (aliquota.tipo !== 'valor') return aliquota
  const excecao = excecaoDoIrrf(fatos, lei)
  if (excecao) return excecao

  const { modo, memoria } = modoDeArredondamento(lei.dia, fonte, fatos.empresaId)
  const valorCentavos = aplicarAliquota(fatos.brutoCentavos, aliquota.valor, ARITMETICA_DO_MODO[modo])
  if (valorCentavos === null) return contaNaoFechou('do IRRF')
  const minimo = lei.numero('retencao.irrf.dispensa_valor_minimo', 'dispensa do IRRF')
  if (minimo.tipo !== 'valor') return minimo
  // An amount equal to the minimum is dispensed too: with a minimum of 1000 centavos, 1000 is not
  // withheld and 1001 is.
  if (valorCentavos <= minimo.valor)
    return respostaNao(
      `IRRF de ${formatarCentavos(valorCentavos)} não passa de ${formatarCentavos(minimo.valor)} — dispensado (Lei 9.430, art. 67; por pagamento)`,
      minimo.memoria,
    )
  // State and municipal bodies get no DARF code, though the rest of the calculation is shared with
  // the other tomadores.
  const codigoDarf = estadoOuMunicipio(fatos) ? null : lei.texto('retencao.irrf.codigo_darf')
  return lei.retem(aliquota, { id: 'irrf', valorCentavos, codigoDarf, arredondamento: modo }, memoria)
}

const DE_CADA_PARTE = { csll: 'da CSLL', cofins: 'da COFINS', pis: 'do PIS' }

/**
 * Returns either the rates or the pending matter that prevented reading them. Rates have no "tipo"
 * field, and that is how the callers tell the two apart.
 */
function aliquotasDasPartes(lei: LeiDoFato, deQuem: string): PartesDoPcc | PendenciaDaBase {
  const assunto = `parte de CSLL/COFINS/PIS ${deQuem}`
  const total = lei.numero('retencao.csrf.aliquota_total', assunto)
  if (total.tipo !== 'valor') return total
  const extincao = lei.texto('reforma.pis_cofins.extincao')
  const partes: PartesDoPcc = { csll: 0 }
  // From the day of the extinction on, that day included, only CSLL is read and the other two
  // parts stay undefined rather than zero; partesDoPcc depends on that difference. With no
  // extinction published, all three are read.
  for (const nome of extincao && lei.dia >= extincao ? (['csll'] as const) : (['csll', 'cofins', 'pis'] as const)) {
    const parte = lei.numero(`retencao.csrf.aliquota_${nome}`, `parte ${DE_CADA_PARTE[nome]} ${deQuem}`)
    if (parte.tipo !== 'valor') return parte
    partes[nome] = parte.valor
  }
  const soma = somaDasPartes(partes)
  // The parts must add up exactly to the published total: 10000, 30000 and 6500 ppm only match a
  // total of 46500. Otherwise the amount shown for each tax would contradict the rate stated for
  // the whole, so a blocking failure is returned instead.
  if (soma === total.valor) return partes
  // A sum that is not a safe integer cannot be written as a rate, so the message falls back to
  // words.
  const nasPartes = Number.isSafeInteger(soma) ? taxaEmTexto(soma) : 'outro número'
  return falhaDaBase(
    `a Base diz ${taxaEmTexto(total.valor)} na ${assunto} e ${nasPartes} nas partes — incoerente`,
    'plataforma',
    true,
  )
}

const partesEmTexto = (partes: Record<string, number>) =>
  Object.entries(partes)
    .map(([nome, centavos]) => `${nome.toUpperCase()} ${formatarCentavos(centavos)}`)
    .join(' + ')

/**
 * The regime is checked last, so a missing one is not demanded from the user when the tomador
 * would not withhold anyway.
 */
function pccForaDaConta(fatos: FatosDaNota): RespostaDaLei | null {
  const { tipo, optanteSimples } = fatos.tomador
  if (tipo === 'pessoa_fisica') return respostaNao('pessoa física não retém PIS/COFINS/CSLL (Lei 10.833, art. 30)')
  if (tipo === 'orgao_federal')
    return respostaNao('o órgão federal faz a retenção única da IN 1.234, que substitui o PIS/COFINS/CSLL')
  if (estadoOuMunicipio(fatos))
    return respostaNao('estado e município não retêm PIS/COFINS/CSLL sem convênio com a União (Lei 10.833, art. 33)')
  if (optanteSimples)
    return respostaNao('tomador do Simples Nacional não retém PIS/COFINS/CSLL (Lei 10.833, art. 30, §2º)')
  return fatos.prestador.regime ? null : SEM_REGIME
}

export function pccPelaLei(fatos: FatosDaNota, fonte?: BaseParaCalculo): RespostaDaLei {
  const fora = semBrutoOuTomador(fatos) ?? pccForaDaConta(fatos)
  if (fora) return fora
  const lei = leiDoFato('retencao.csrf.aliquota_total', fatos, fonte)
  const aliquota = comoNumero('PIS/COFINS/CSLL', lei.resposta)
  if (aliquota.tipo !== 'valor') return aliquota
  if (prestadorDoSimples(fatos))
    return lei.dispensa(
      'retencao.csrf.quem_nao_sofre',
      'Simples e o PIS/COFINS/CSLL',
      'empresa do Simples Nacional não sofre a retenção de PIS/COFINS/CSLL (Lei 10.833, art. 32, III)',
    )
  // A tomador known to be of the Simples has already left in pccForaDaConta, so only the unknown
  // case is caught here, and only for private companies. It comes after the check on the provider,
  // whose exemption makes the question needless.
  if (fatos.tomador.tipo === 'pj_privada' && fatos.tomador.optanteSimples === null)
    return faltaNoCadastro('a ficha do cliente não diz se ele é do Simples Nacional — quem é não retém')

  const ppm = aliquotasDasPartes(lei, 'da retenção')
  if ('tipo' in ppm) return ppm
  const { modo, memoria } = modoDeArredondamento(lei.dia, fonte, fatos.empresaId)
  const { partes, total } = partesDoPcc(fatos.brutoCentavos, ppm, modo)
  const minimo = lei.numero('retencao.csrf.dispensa_valor_minimo', 'dispensa do PIS/COFINS/CSLL')
  if (minimo.tipo !== 'valor') return minimo
  // The minimum is compared with the sum of the rounded parts, not with any one tax, and an equal
  // amount is dispensed.
  if (total <= minimo.valor)
    return respostaNao(
      `retenção de ${formatarCentavos(total)} não passa de ${formatarCentavos(minimo.valor)} — dispensada (Lei 10.833, art. 31, §3º; por pagamento)`,
      minimo.memoria,
    )
  const codigoDarf = lei.texto('retencao.csrf.codigo_darf')
  const apurado = { id: 'pcc', valorCentavos: total, partes, codigoDarf, arredondamento: modo } as const
  return lei.retem(aliquota, apurado, memoria, partesEmTexto(partes))
}

const PELO_SIAFI = {
  texto: 'pago pelo Siafi (DARF eletrônico): não há a dispensa de R$ 10,00 (IN 1.234, art. 3º, §6º)',
}

/** Ao contrário do IRRF, o valor igual ao mínimo é retido. */
function dispensaForaDoSiafi(valorCentavos: number, lei: LeiDoFato): RespostaDaLei | null {
  // If the minimum cannot be read, that pending answer is returned and stops the withholding,
  // since its absence does not mean there is no minimum.
  const minimo = lei.numero('retencao.orgao_federal.dispensa_valor_minimo', 'dispensa do órgão federal')
  if (minimo.tipo !== 'valor') return minimo
  if (valorCentavos >= minimo.valor) return null
  return respostaNao(
    `retenção de ${formatarCentavos(valorCentavos)} abaixo de ${formatarCentavos(minimo.valor)} — dispensada (IN 1.234, art. 3º, §6º; sem o Siafi)`,
    minimo.memoria,
  )
}

// O percentual por publicar não segura a fatura, e não é o contador quem o resolve.
const semPercentual = (falta: PendenciaDaBase): PendenciaDaBase => ({
  ...falta,
  quemResolve: falta.quemResolve === 'contador' ? 'plataforma' : falta.quemResolve,
  bloqueante: false,
})

export function orgaoFederalPelaLei(fatos: FatosDaNota, fonte?: BaseParaCalculo): RespostaDaLei {
  const invalido = brutoInvalido(fatos)
  if (invalido) return invalido
  if (fatos.tomador.tipo !== 'orgao_federal')
    return respostaNao('só o órgão ou entidade da administração pública federal faz a retenção da IN 1.234')
  // The key for material is used only if the contract states it separately and this nota has a
  // material amount other than zero.
  const chaves = chavesDoOrgaoFederal(materialNoContrato(fatos) && !!fatos.baseInss?.materialCentavos)
  const lei = leiDoFato(chaves.percentual, fatos, fonte)
  const aliquota = comoNumero('retenção do órgão federal', lei.resposta)
  // Only a missing day ends it here. With a day but no rate, the check is put off, because a
  // company of the Simples may be exempt whatever the rate is.
  if (aliquota.tipo !== 'valor' && !lei.dia) return aliquota
  if (!fatos.prestador.regime) return SEM_REGIME
  if (prestadorDoSimples(fatos))
    return lei.dispensa(
      'retencao.orgao_federal.simples_nao_sofre',
      'Simples e a retenção do órgão federal',
      'empresa do Simples Nacional não sofre a retenção do órgão federal (IN 1.234, art. 4º, XI)',
    )
  // If the Base has a value that does not serve as a number, the failure is kept as it is; if it
  // has no value, the matter becomes non-blocking.
  if (aliquota.tipo !== 'valor') return lei.resposta.tipo === 'valor' ? aliquota : semPercentual(aliquota)

  const ppm = aliquotasDasPartes(lei, 'do órgão federal')
  if ('tipo' in ppm) return ppm
  const valorCentavos = aplicarAliquota(fatos.brutoCentavos, aliquota.valor, 'metade_para_cima')
  if (valorCentavos === null) return contaNaoFechou('da retenção do órgão federal')
  // Null counts as Siafi, so the minimum is examined only when the contract expressly says false.
  const peloSiafi = fatos.tomador.pagaPeloSiafi !== false
  const dispensa = !peloSiafi && dispensaForaDoSiafi(valorCentavos, lei)
  if (dispensa) return dispensa
  // Fixed here, without consulting the mode the accountant chose for the ordinary withholdings. It
  // matches the half-up rounding of the whole amount above.
  const arredondamento = 'arredondar_o_total'
  const pcc = partesDoPcc(fatos.brutoCentavos, ppm, arredondamento)
  // The IR is what remains, so the parts always close with the total. On 1200 centavos at 9.45%,
  // the total 113.4 gives 113 and the 4.65% share 55.8 gives 56, leaving an IR of 57; rounded by
  // itself at 4.8%, it would be 58 and the sum would exceed the total by one.
  const partes = { ir: valorCentavos - pcc.total, ...pcc.partes }
  return lei.retem(
    aliquota,
    { id: 'orgao_federal', valorCentavos, partes, codigoDarf: lei.texto(chaves.codigoDarf), arredondamento },
    peloSiafi ? [PELO_SIAFI] : [],
    partesEmTexto(partes),
  )
}
