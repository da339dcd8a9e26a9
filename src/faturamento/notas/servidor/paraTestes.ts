/*
 * Runs a fake invoice service for tests on top of abrirGovernoDeTeste. A request goes through
 * governo.responder to sefin.responder, which a test may replace, and from there to atender, which
 * routes it by URL and body. Accepted notes and events stay in the sefin object for later queries,
 * and a repeat of either is refused. Tests change issPct or foraDoPrazo on that same object, and
 * the next request sees the new value.
 */
import { lerXml, primeiroNo, textoDoNo } from '@/data/servidor/governo/lerXml'
import { errosNoEsquema, haEsquemas } from '@/esocial/montagem/esquemasDeTeste'
import {
  abrirGovernoDeTeste,
  assinaturaConfere,
  type PedidoAoGoverno,
  type RespostaDeTeste,
} from '@/esocial/servidor/governo/paraTestes'
import { chaveSimulada } from '../novaNota'
import { nfseDeEnsaio } from './nfseDeEnsaio'
import { compactar, descompactar } from './sefin'
import { EVENTOS } from './xmlDaNota'

const responder = (status: number, corpo: object = {}) => ({ status, texto: JSON.stringify(corpo) })

export const recusaDaSefin = (Codigo: string, Descricao = 'Recusado.'): RespostaDeTeste =>
  responder(400, { erros: [{ Codigo, Descricao }] })

/** Sem os esquemas oficiais à mão, confere só a assinatura. */
function defeitoDe(xml: string, esquema: string): RespostaDeTeste | null {
  if (!xml.startsWith('<?xml') || !assinaturaConfere(xml)) return recusaDaSefin('E0714', 'Assinatura inválida.')
  const erros = haEsquemas('nfse') ? errosNoEsquema(xml, `nfse/${esquema}_v1.01.xsd`) : []
  return erros.length ? recusaDaSefin('E1235', erros.join(' ')) : null
}

/** O Emissor Nacional em 127.0.0.1: exige o certificado da empresa, confere assinatura e esquema e só aceita cada DPS uma vez. */
export async function abrirSefinDeTeste() {
  const governo = await abrirGovernoDeTeste()
  const sefin = {
    /** Pelo Id da DPS. */
    notas: new Map<string, { chaveAcesso: string; xml: string }>(),
    /** "chave/tipo/sequência". */
    eventos: new Set<string>(),
    issPct: 5,
    foraDoPrazo: false,
    /** Para responder outra coisa. `deSempre` processa o pedido e dá a resposta normal. */
    responder: governo.responder,
  }

  function receberDps(dps: string): RespostaDeTeste {
    const defeito = defeitoDe(dps, 'DPS')
    if (defeito) return defeito
    const raiz = primeiroNo(lerXml(dps), 'infDPS')
    const id = raiz!.getAttribute('Id')!
    const ler = (nome: string) => textoDoNo(raiz, nome)
    if (sefin.notas.has(id)) return recusaDaSefin('E0014', 'Esta DPS já existe em uma NFS-e.')
    // 2 is what tributoMunicipal writes for withheld ISS, so a withheld tax without endNac is
    // turned down even when signature and schema pass.
    if (ler('tpRetISSQN') === '2' && !primeiroNo(raiz, 'endNac'))
      return recusaDaSefin('E0237', 'O endereço do tomador deve ser informado quando o ISSQN é retido.')
    // Numbers follow the count of stored notes: with two in the map the next one is 3, and the
    // access key is made from that same number.
    const numero = sefin.notas.size + 1
    const chaveAcesso = chaveSimulada({ municipioIbge: ler('cLocEmi'), cnpj: ler('CNPJ') }, numero)
    const xml = nfseDeEnsaio(dps, {
      chaveAcesso,
      numeroNfse: String(numero),
      autorizadaEm: ler('dhEmi'),
      prestador: 'Empresa de teste',
      municipio: 'Niterói',
      issPct: sefin.issPct,
    })
    sefin.notas.set(id, { chaveAcesso, xml })
    return responder(201, { chaveAcesso, nfseXmlGZipB64: compactar(xml), alertas: null })
  }

  // The smallest body conferirEvento accepts: for type 101101 it looks for an e101101 element in
  // the unpacked XML.
  const doEvento = (status: number, tipo: string) =>
    responder(status, { eventoXmlGZipB64: compactar(`<evento><infEvento><e${tipo}/></infEvento></evento>`) })

  function receberEvento(chave: string, pedido: string): RespostaDeTeste {
    const defeito = defeitoDe(pedido, 'pedRegEvento')
    if (defeito) return defeito
    const tipo = /<e(\d{6})>/.exec(pedido)![1]!
    // Answers with a single erro and lower-case names, unlike the erros list of recusaDaSefin, so
    // both shapes that recusasDe reads can be exercised.
    if (tipo === EVENTOS.cancelar && sefin.foraDoPrazo)
      return responder(400, { erro: { codigo: 'E0822', descricao: 'O prazo para o cancelamento expirou.' } })
    if (sefin.eventos.has(`${chave}/${tipo}/1`)) return recusaDaSefin('E0840', 'A nota já tem este evento.')
    sefin.eventos.add(`${chave}/${tipo}/1`)
    return doEvento(201, tipo)
  }

  function atender({ url, corpo }: PedidoAoGoverno): RespostaDeTeste {
    // Example: /SefinNacional/nfse/KEY/eventos/101101/1 gives recurso nfse, alvo KEY, tipo 101101
    // and sequencia 1. In a parametrizacao URL the parts sit one place earlier, so alvo is the
    // service code and the closing "aliquota" lands in tipo; that branch must therefore return
    // before tipo is tested.
    const [, servico, recurso, alvo = '', , tipo = '', sequencia] = url.split('/')
    if (servico === 'parametrizacao')
      return responder(200, { aliquotas: { [alvo]: [{ Aliq: sefin.issPct, DtIni: '2026-01-01T00:00:00' }] } })
    const { dpsXmlGZipB64: dps, pedidoRegistroEventoXmlGZipB64: evento } = JSON.parse(corpo || '{}')
    if (dps) return receberDps(descompactar(dps))
    if (evento) return receberEvento(alvo, descompactar(evento))
    if (tipo) return sefin.eventos.has(`${alvo}/${tipo}/${sequencia}`) ? doEvento(200, tipo) : responder(404)
    // alvo is a DPS Id under /dps and an access key under /nfse. The map is keyed by Id, so a key
    // is found by scanning the values.
    const nota = sefin.notas.get(alvo) ?? [...sefin.notas.values()].find(({ chaveAcesso }) => chaveAcesso === alvo)
    if (!nota) return responder(404)
    return responder(200, {
      chaveAcesso: nota.chaveAcesso,
      ...(recurso === 'nfse' && { nfseXmlGZipB64: compactar(nota.xml) }),
    })
  }

  // sefin.responder already holds governo's original responder. Replacing governo.responder any
  // earlier would make the default call itself.
  governo.responder = pedido => sefin.responder(pedido, () => atender(pedido))
  // Object.assign returns sefin itself and not a copy, which is why a test's later changes reach
  // the closures above.
  return Object.assign(sefin, {
    variaveis: { ...governo.variaveis, NFSE_ENDERECO: governo.endereco },
    fechar: governo.fechar,
  })
}

export type SefinDeTeste = Awaited<ReturnType<typeof abrirSefinDeTeste>>
