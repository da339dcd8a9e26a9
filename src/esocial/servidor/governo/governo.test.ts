/*
 * Tests the road to the government: opening a certificate, signing, the mutual TLS connection, the
 * service descriptions, and the rehearsal that answers in the government's stead. The certificate
 * opened at the top is shared by the signing and connection tests, so a failure to open it brings
 * down the whole file. mesDeEnsaio plays one month of events through the real batch reader and
 * serves two tests, one on the totals and one on the formats.
 */
import { readFileSync } from 'node:fs'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { expect, onTestFinished, test, vi } from 'vitest'
import { fonteDaBase } from '@/data/base/fonte'
import { abrirCertificado } from '@/data/servidor/governo/abrirCertificado'
import { abrirEnviado } from '@/data/servidor/governo/abrirEnviado'
import { criarAssinador } from '@/data/servidor/governo/assinatura'
import { chamarOGoverno } from '@/data/servidor/governo/chamarOGoverno'
import { filhosDe, lerXml, type NoDoXml } from '@/data/servidor/governo/lerXml'
import { empresaPronta } from '../../empregador/paraTestes'
import { errosNoEsquema } from '../../montagem/esquemasDeTeste'
import { errosDoEvento, testeComEsquemas } from '../../montagem/paraTestes'
import {
  type GovernoDoEnsaio,
  LOTE_PROCESSADO,
  processarEvento,
  respostaDaConsulta,
  respostaDoEnvio,
} from './ensaio/governoDoEnsaio'
import { lerXmlDoEnsaio } from './ensaio/lerXmlDoEnsaio'
import { lerRetornoDoLote } from './lote'
import { abrirGovernoDeTeste, assinaturaConfere, certificadoDeTeste } from './paraTestes'
import { OPERACOES_DO_ESOCIAL, type OperacaoDoEsocial, pedidoDaOperacao } from './servicosDoEsocial'

const CNPJ = '11222333000181'
const abrir = ({ pfxBase64, senha }: ReturnType<typeof certificadoDeTeste>) =>
  abrirCertificado(Buffer.from(pfxBase64, 'base64'), senha, empresaPronta())
/**
 * Differs from CNPJ in its last six digits but shares the first eight, 11222333, so a certificate
 * of another branch must open too. The 3des cipher and the accented password are exercised on the
 * way.
 */
const certificado = abrir(certificadoDeTeste('11222333000262', { cifra: '3des', senha: 'ação' }))

test.each([
  ['venceu em 10/03/2021', () => certificadoDeTeste(CNPJ, { validoAte: '2021-03-10' })],
  ['não traz a chave privada', () => certificadoDeTeste(CNPJ, { semChave: true })],
  ['99.888.777/0001-00, de outra raiz', () => certificadoDeTeste('99888777000100')],
  ['não é um certificado A1', () => ({ pfxBase64: 'bmFkYQ==', senha: '' })],
])('certificado recusado: %s', (frase, arquivo) => expect(() => abrir(arquivo())).toThrow(frase))

test('um certificado que não acaba de abrir não para o servidor: a conta dele fica noutra linha, e tem prazo', async () => {
  const prazo = new AbortController()
  // Replaces the next AbortSignal.timeout by a signal the test controls, so the deadline expires
  // without waiting.
  vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(prazo.signal)
  // Never resolves, and listens just for an abort still to come: aborting before abrirEnviado has
  // begun the work would leave it pending.
  const semFim = (_nome: string, _enviado: unknown, { sinal }: { sinal: AbortSignal }) =>
    new Promise((_, falhou) => sinal.addEventListener('abort', () => falhou(sinal.reason)))
  const contexto = { trabalhos: { fazer: semFim }, ator: { orgId: 'alfa' } } as unknown as Contexto
  const abrindo = abrirEnviado(contexto, certificadoDeTeste(CNPJ))
  prazo.abort()
  await expect(abrindo).rejects.toThrow('não abriu a tempo')
})

test.each([
  [undefined, '<eSocial xmlns="urn:a"><evt Id="ID1"><nome>Zé &amp; "Cia"</nome><v>10</v></evt></eSocial>', 'URI=""'],
  ['id' as const, '<Reinf xmlns="urn:a"><evt id="ID1"><v>10</v></evt></Reinf>', 'URI="#ID1"'],
])('a assinatura (%s) deixa o texto como estava e denuncia um valor trocado', (atributo, xml, referencia) => {
  const assinado = criarAssinador(certificado, atributo)(xml)
  // The pattern has no s flag, so a signature with a line break in it would stay in place and fail
  // the comparison.
  expect(assinado.replace(/<Signature .*<\/Signature>/, '')).toBe(xml)
  expect(assinado).toContain(referencia)
  expect([assinado, assinado.replace('<v>10', '<v>90')].map(assinaturaConfere)).toEqual([true, false])
})

test('a conexão leva a cadeia do certificado, e não se abre com um servidor desconhecido', async () => {
  const governo = await abrirGovernoDeTeste()
  onTestFinished(() => governo.fechar())
  const chamar = (variaveis: Record<string, string>, cadeia = certificado.cadeia) =>
    chamarOGoverno({ ajustes: { variaveis }, certificado: { ...certificado, cadeia } }, { url: governo.endereco })
  await expect(chamar({})).rejects.toMatchObject({ podeTerChegado: false, message: expect.stringContaining('RAIZES') })
  // The company's certificate is issued by the intermediate authority, while the server knows the
  // root; without the chain the handshake fails.
  await expect(chamar(governo.variaveis, [])).rejects.toThrow('não respondeu')
  // Checked before the call that succeeds, which adds a request of its own.
  expect(governo.pedidos).toEqual([])
  // 404 is the good outcome: the request got through TLS, and the bare address matches no
  // operation.
  expect((await chamar(governo.variaveis)).status).toBe(404)
})

testeComEsquemas('cada operação fala como a descrição do serviço', () => {
  for (const [operacao, { caminho, espaco }] of Object.entries(OPERACOES_DO_ESOCIAL)) {
    // The file name joins the service name found in the path and the last six characters of the
    // namespace, the length of a version such as v1_1_0.
    const arquivo = `${/(\w+)\.svc/.exec(caminho)![1]}-${espaco.slice(-6)}.wsdl`
    const wsdl = readFileSync(`../shared/dados/esocial/comunicacao/${arquivo}`, 'utf8')
    expect(wsdl).toContain(`soapAction=${pedidoDaOperacao(operacao as OperacaoDoEsocial, '').cabecalhos.SOAPAction}`)
    expect(wsdl).toContain(`/servicos/empregador/${caminho}"`)
  }
})

function mesDeEnsaio() {
  const rubrica = (codRubr: string, tpRubr: string, codIncCP: string, codIncIRRF: string, codIncFGTS: string) =>
    [codRubr, { codRubr, ideTabRubr: 'T', tpRubr, codIncCP, codIncIRRF, codIncFGTS }] as const
  const governo: GovernoDoEnsaio = {
    rubricas: new Map([
      rubrica('SAL', '1', '11', '11', '11'),
      rubrica('FALTA', '2', '11', '11', '11'),
      rubrica('IR', '2', '00', '31', '00'),
      rubrica('FAM', '1', '51', '9', '00'),
    ]),
    encargos: { inssPatronalPct: 20, fgtsPct: 8 },
    baseLegal: fonteDaBase(),
    apuracoes: new Map(),
  }
  const respostas: string[] = []
  // Each event goes out and back: parsed, processed, wrapped as a query answer and read by
  // lerRetornoDoLote. The Id takes its number from the answers so far, 0 for the first, so each
  // call must push exactly one or Ids would repeat.
  function enviar(raiz: string, corpo: string, retifica = '') {
    const id = `ID111222333000000${String(respostas.length).padStart(19, '0')}`
    const xml = `<${raiz} Id="${id}"><ideEvento>${retifica}<perApur>2026-03</perApur></ideEvento>${corpo}</${raiz}>`
    const retorno = processarEvento(lerXml(xml), CNPJ, governo, '2026-04-01T12:00:00Z')
    respostas.push(respostaDaConsulta(LOTE_PROCESSADO, [retorno]))
    return lerRetornoDoLote(respostas.at(-1)!).porId.get(id)!
  }
  const remunerar = (cpf: string, itens: Record<string, string>, retifica?: string) => {
    const linhas = Object.entries(itens).map(
      ([codigo, valor]) => `<itensRemun><codRubr>${codigo}</codRubr><vrRubr>${valor}</vrRubr></itensRemun>`,
    )
    return enviar(
      'evtRemun',
      `<cpfTrab>${cpf}</cpfTrab><dmDev><ideDmDev>F</ideDmDev>${linhas.join('')}</dmDev>`,
      retifica,
    )
  }
  const ana = '52998224725'
  const bia = '11144477735'
  const { recibo } = remunerar(ana, { SAL: '9000.00' })
  // Supersedes the 9,000.00 through its receipt; what remains for `ana` is 1,100.10 − 100.10 =
  // 1,000.00.
  remunerar(ana, { SAL: '1100.10', FALTA: '100.1', IR: '12.34' }, `<nrRecibo>${recibo}</nrRecibo>`)
  remunerar(bia, { SAL: '1200', FAM: '65.00', IR: '5.00' })
  // The first is refused for OUTRA, so its 1.00 of SAL must not reach the closing although that
  // rubric is known.
  const recusas = [
    remunerar(bia, { SAL: '1.00', OUTRA: '1.00' }),
    enviar('evtAdmissao', '<nmTrab>Ana B. Lima</nmTrab>'),
  ]
  const semRecusa = enviar('evtAdmissao', "<nmTrab>José D'Ávila e Sá</nmTrab>")
  const pago = '<infoPgto><perRef>2026-03</perRef><ideDmDev>F</ideDmDev></infoPgto>'
  // Pays `ana` alone, so the closing must count her tax of 12.34 and not the 5.00 withheld from
  // `bia`.
  enviar('evtPgtos', `<cpfBenef>${ana}</cpfBenef>${pago}`)
  return { recusas, semRecusa, fechamento: enviar('evtFechaEvPer', ''), respostas }
}

test('o ensaio fecha o mês com o que aceitou: sem o retificado, sem o recusado, e só com o imposto do que foi pago', () => {
  const { recusas, semRecusa, fechamento } = mesDeEnsaio()
  expect(recusas).toMatchObject(['269', '175'].map(codigo => ({ recibo: null, ocorrencias: [{ codigo }] })))
  expect(semRecusa.codigo).toBe('201')
  // In cents. The base is 1,000.00 + 1,200.00 = 2,200.00: 20% gives 440.00, 8% gives 176.00, and
  // 165.00 is 7.5% of it; 165.00 + 440.00 makes the 605.00 of totalCr.
  expect(fechamento.totais.map(({ valores }) => valores)).toEqual([
    { totalCr: 60_500, cr_108201: 16_500, cr_113801: 44_000, salarioFamilia: 6_500, salarioMaternidade: 0 },
    { irrf: 1_234 },
    { baseFgts: 220_000, fgts: 17_600 },
  ])
})

testeComEsquemas('o ensaio responde nos formatos do governo', () => {
  const erros = (xml: string, esquema: string) => errosNoEsquema(xml, `esocial/comunicacao/${esquema}.xsd`)
  // Takes the wrappers that have an eSocial document directly inside, up to its first closing tag;
  // `retornoEventos` also fits the name pattern but holds `evento`, so it is passed over.
  const dentroDe = (xml: string, nome: string) =>
    [...xml.matchAll(new RegExp(`<${nome}[^>]*>(<eSocial.*?</eSocial>)`, 'g'))].map(([, documento]) => documento!)
  expect([
    ...erros(respostaDoEnvio(201, 'Recebido.', '1.2.3'), 'RetornoEnvioLoteEventos-v1_1_0'),
    ...mesDeEnsaio().respostas.flatMap(resposta => [
      ...erros(resposta, 'RetornoProcessamentoLote-v1_3_0'),
      ...dentroDe(resposta, 'retornoEvento').flatMap(retorno => erros(retorno, 'RetornoEvento-v1_3_0')),
      ...dentroDe(resposta, 'tot').flatMap(errosDoEvento),
    ]),
  ]).toEqual([])
})

test('o leitor dos exemplos lê o mesmo que o outro', () => {
  const xml =
    '<lote xmlns="urn:a"><evento Id="ID1"><nome>Lima &amp; Filhos &lt;RJ&gt;</nome><n:vazio xmlns:n="urn:b"/><valor>1</valor><valor>2</valor></evento><evento Id="&quot;2&quot;"></evento></lote>'
  // Compares name, text, Id and children, level by level; namespaces do not enter. The sample
  // covers escapes, a prefixed empty element and repeated siblings.
  const resumo = (no: NoDoXml): unknown => [
    no.localName,
    no.textContent,
    no.getAttribute('Id'),
    filhosDe(no).map(resumo),
  ]
  expect(resumo(lerXmlDoEnsaio(xml))).toEqual(resumo(lerXml(xml)))
})
