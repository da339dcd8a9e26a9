/*
 * Asks the national system which service codes and ISS rates a city accepts on a given day. One
 * path goes through the active services of the catalogue for a chosen city, the other checks the
 * code of one invoice's nota before it is issued. Both go through sefinDa, which refuses the
 * simulated provider, and through perguntar, which brings the answer to one shape. Nothing in the
 * catalogue or the nota is changed: the result is only shown or turned into warnings.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { Empresa } from '@/cadastro/tipos'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { FalhaDoGoverno } from '@/data/servidor/governo/chamarOGoverno'
import { soDigitos } from '@/data/texto/basico'
import { percentualEmTexto } from '@/data/texto/numeros'
import { conferirLimites } from '@/sessao/servidor/limites'
import { formatarCodigoNacional, mesmaAliquota } from '../../fiscal/codigos'
import { dadosFiscaisDaEmpresa } from '../../fiscal/dadosFiscaisDaEmpresa'
import { lerServicosFiscais } from '../../fiscal/lerServicosFiscais'
import {
  type CodigoAceito,
  codigoValeEm,
  conclusaoDaConsulta,
  type RespostaDoServico,
  type RespostaDosParametros,
} from '../../fiscal/parametrosDoMunicipio'
import { montarRascunhoDaNota } from '../montarRascunhoDaNota'
import { opcaoPeloSimples } from '../opcaoPeloSimples'
import type { ConsultaAoMunicipio, RascunhoDaNota } from '../tipos'
import { lerContextoDaNota } from './pedidosDaNota'
import { conectarASefin, emMinusculas, type Sefin } from './sefin'

const SEM_DESDOBRO = '000'

/**
 * Keeps the day of a date with time: 2026-01-01T00:00:00 becomes 2026-01-01. A missing value turns
 * into a text that is no day, and so gives null.
 */
const diaDe = (valor: unknown) => [String(valor).slice(0, 10)].find(ehDiaIso) ?? null

const codigosDe = (aliquotas: unknown): CodigoAceito[] =>
  Object.entries(emMinusculas(aliquotas)).flatMap(([codigo, vigencias]) => {
    // The first six digits are the national code and the rest is the city's own: 010701001 leaves
    // 001. A rest that is empty or 000 becomes null, meaning no city code.
    const desdobro = soDigitos(codigo).slice(6)
    // The answer may bring a single period or a list of them; flat makes both a list.
    return [vigencias]
      .flat()
      .map(emMinusculas)
      .map(({ aliq, dtini, dtfim }) => ({
        cTribMun: desdobro && desdobro !== SEM_DESDOBRO ? desdobro : null,
        desde: diaDe(dtini),
        ate: diaDe(dtfim),
        aliquota: typeof aliq === 'number' ? aliq : null,
      }))
  })

async function perguntar(
  sefin: Sefin,
  ibge: string,
  dia: Dia,
  cTribNac: string,
  cTribMun = '',
): Promise<RespostaDoServico> {
  // Kept with the answer, failures included, to show exactly which code was asked about.
  const consultadoComo = cTribNac + cTribMun
  try {
    // A missing city code is sent as 000, the counterpart of codigosDe reading 000 as null.
    const codigo = `${formatarCodigoNacional(cTribNac)}.${cTribMun || SEM_DESDOBRO}`
    const { status, corpo } = await sefin.aliquotas(ibge, codigo, dia)
    const mensagem = typeof corpo.mensagem === 'string' ? corpo.mensagem : null
    return { http: status, codigos: codigosDe(corpo.aliquotas), mensagem, consultadoComo }
  } catch (erro) {
    // A failure of the government service becomes an answer with http 0, so one code that fails
    // does not lose the others asked along with it. Any other error goes up.
    if (erro instanceof FalhaDoGoverno) return { http: 0, codigos: [], mensagem: erro.message, consultadoComo }
    throw erro
  }
}

function sefinDa(contexto: Contexto, empresa: Empresa): Promise<Sefin> {
  const { provedor, ambiente } = dadosFiscaisDaEmpresa(empresa)
  if (provedor === 'simulado') throw recusa('No caminho simulado nada vai à prefeitura, nem esta consulta.')
  return conectarASefin(contexto, contexto.ator.orgId, empresa, ambiente)
}

/** Pergunta por cada serviço em uso no catálogo. */
export async function consultarMunicipio(
  { empresaId, municipioIbge }: { empresaId: string; municipioIbge: string },
  contexto: Contexto,
): Promise<RespostaDosParametros> {
  // Limits are checked before anything is read or asked, since one request can set off many calls.
  await conferirLimites(contexto, { empresa: empresaId })
  const [{ banco }, raiz, competencia] = [contexto, `orgs/${contexto.ator.orgId}`, hoje()]
  const empresa = await banco.ler<Empresa>(`${raiz}/empresas/${empresaId}`)
  if (!empresa) throw recusa('Esta empresa não existe mais.')
  const sefin = await sefinDa(contexto, empresa)
  const { servicos } = lerServicosFiscais(await banco.ler(`${raiz}/config/servicos_fiscais`))
  // Only services not switched off and with a six-digit code are asked about. The Map asks once
  // per national code; if two services share it, the city code of the last one is used.
  const codigos = new Map(
    servicos.flatMap(({ ativo, cTribNac = '', cTribMunPorMunicipio }) =>
      ativo !== false && /^\d{6}$/.test(cTribNac) ? [[cTribNac, cTribMunPorMunicipio?.[municipioIbge]] as const] : [],
    ),
  )
  // The calls start together, and the answer is ready when the slowest one ends.
  const respostas = [...codigos].map(async ([cTribNac, cTribMun]) => [
    cTribNac,
    await perguntar(sefin, municipioIbge, competencia, cTribNac, soDigitos(cTribMun)),
  ])
  return { competencia, municipioIbge, porServico: Object.fromEntries(await Promise.all(respostas)) }
}

function avisosDaConsulta(resposta: RespostaDoServico, nota: RascunhoDaNota): string[] {
  const { dataCompetencia: dia, servico, valores } = nota
  const doCodigo = (texto: string) => [`Código ${formatarCodigoNacional(servico.cTribNac)}: ${texto}`]
  // The code has to be valid on the day of competence and have the same city code; null and a
  // missing one are equal here.
  const aceito = resposta.codigos.find(um => codigoValeEm(um, dia) && (um.cTribMun ?? '') === (servico.cTribMun ?? ''))
  // With no accepted code the rate is not compared, since there would be nothing to compare it
  // with.
  if (!aceito) return doCodigo(conclusaoDaConsulta(resposta, dia, servico.cTribMun) || 'não vale nesta competência.')
  const doMunicipio = aceito.aliquota ?? null
  const daNota = valores.issPct
  // A difference in rate is reported only if opcaoPeloSimples gives 1 and both rates are known; an
  // unknown rate raises no warning.
  if (opcaoPeloSimples(nota) !== 1 || doMunicipio === null || daNota === null || mesmaAliquota(doMunicipio, daNota))
    return []
  return doCodigo(
    `o município aplica ${percentualEmTexto(doMunicipio)} de ISS, e a nota prevê ${percentualEmTexto(daNota)}. Vale a do município: corrija em Configuração fiscal → Municípios.`,
  )
}

export async function consultarMunicipioDaNota(faturaId: string, contexto: Contexto): Promise<ConsultaAoMunicipio> {
  const { banco, ator } = contexto
  // The transaction ends before the outside call, so a slow answer does not hold it open.
  const daNota = await banco.transacao(t => lerContextoDaNota(t, ator, faturaId))
  const { rascunho } = montarRascunhoDaNota(daNota, await baseDoAmbiente(banco, ator.orgId))
  // Without a draft or a complete national code there is nothing to ask, so it stops before
  // connecting.
  if (!rascunho || !/^\d{6}$/.test(rascunho.servico.cTribNac)) throw recusa('A prévia ainda não fecha.')
  const { servico, competencia, dataCompetencia, ambiente } = rascunho
  const sefin = await sefinDa(contexto, daNota.empresa!)
  const resposta = await perguntar(
    sefin,
    servico.municipioPrestacaoIbge,
    dataCompetencia,
    servico.cTribNac,
    soDigitos(servico.cTribMun),
  )
  // A 404 is also an answer: the city does not have that code. Other statuses, and the 0 of a
  // failed call, say nothing about the code, so they give no warnings that could be read as a
  // refusal.
  const ok = resposta.http === 200 || resposta.http === 404
  return {
    ok,
    competencia,
    texto: resposta.mensagem ?? '',
    avisos: ok ? avisosDaConsulta(resposta, rascunho) : [],
    aviso:
      ambiente === 'homologacao'
        ? 'A consulta foi ao ambiente de testes, cujos parâmetros podem diferir dos reais.'
        : '',
  }
}
