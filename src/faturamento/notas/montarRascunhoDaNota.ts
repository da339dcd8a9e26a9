/*
 * Assembles the draft of a service note from an invoice and everything around it, along with the
 * problems found on the way. `montarRascunhoDaNota` fixes the competence date, resolves service,
 * place, withholdings and regime, and gathers problems from the invoice, company, client and
 * service. If an essential piece is missing it stops there with no draft. Otherwise it computes
 * values and IBS/CBS, fills the draft and adds the problems that only show up with the values in
 * hand. Problems are returned as data, each either blocking or a warning.
 */
import type { Cliente, Empresa } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { naData } from '@/data/passado/passado'
import { comPontoFinal } from '@/data/texto/basico'
import { cnpjValido, conferirDocumento, limparDocumento, tipoDoDocumento } from '@/data/texto/documento'
import { lerEmails } from '@/data/texto/email'
import type { Posto } from '@/escalas/tipos'
import { brutoDaFatura } from '../fatura/dinheiroDaFatura'
import { competenciaDaFatura } from '../fatura/faturaNoTempo'
import { serieDaDps } from '../fiscal/codigos'
import { dadosFiscaisDaEmpresa } from '../fiscal/dadosFiscaisDaEmpresa'
import { type MunicipioDaPrestacao, municipioDaPrestacao } from '../fiscal/municipioDaPrestacao'
import { regimeDaEmpresa } from '../fiscal/regimeDaEmpresa'
import { servicoFiscalDoContrato } from '../fiscal/servicoFiscalDoContrato'
import type { MunicipioFiscal, ServicoFiscal, ServicosFiscais } from '../fiscal/tipos'
import type { Contrato, Fatura } from '../tipos'
import { tributosAproximados } from './aliquotas'
import { conferirCodigosDaNota } from './conferirCodigosDaNota'
import { discriminacaoDaNota } from './discriminacaoDaNota'
import { enderecoDoImovel } from './enderecoDoImovel'
import { enderecoDoTomador, enderecoEscrito } from './enderecoDoTomador'
import { oQueEstaAConfirmar } from './oQueEstaAConfirmar'
import { aviso, bloqueia, bloqueio, osQueHa } from './problemas'
import { retencoesDaNota } from './retencoesDaNota'
import type { ProblemaDaNota, RascunhoDaNota } from './tipos'
import { ibsCbsDaNota, valoresDaNota } from './valoresDaNota'

/**
 * `empresa` and `cliente` may be missing: that becomes a blocking problem in the result, not an
 * exception. `hoje` is passed in, so the same input can be evaluated as of another day.
 */
export interface ContextoDaNota {
  fatura: Fatura
  contrato?: Contrato | null
  empresa?: Empresa | null
  cliente?: Cliente | null
  posto?: Posto | null
  /** Todos os que a fatura cobra. */
  postos?: readonly Posto[]
  config: ServicosFiscais
  hoje: Dia
}

const NO_CARTAO = 'Preencha em Configuração fiscal, no cartão da empresa.'
const NO_CATALOGO = 'Preencha em Configuração fiscal → Catálogo de serviços.'
const NA_FATURA = 'Corrija a fatura.'
/** As de cima são dos emissores do próprio governo. */
const MAIOR_SERIE = 49_999
/**
 * Compared with the `cIndOp` of the IBS/CBS group; when they match, the draft needs the property's
 * address.
 */
const SERVICO_SOBRE_IMOVEL = '020201'

/**
 * Without a usable series in the company's record, series 1 applies. The result is not limited
 * here; `problemasDaEmpresa` checks the range.
 */
const serieDe = ({ fiscal }: Empresa) => Number(serieDaDps(fiscal?.serieDps) ?? 1)

/**
 * `retencoes` is the message left by the withholding calculation, or null when it went well.
 */
const problemasDaFatura = ({ fatura }: ContextoDaNota, retencoes: string | null) =>
  osQueHa(
    !faturaEmitidaOuPaga(fatura) && bloqueio('Só fatura emitida ou paga tem nota.', 'Emita a fatura primeiro.'),
    brutoDaFatura(fatura) <= 0 && bloqueio('A fatura está sem valor.', NA_FATURA),
    !competenciaDaFatura(fatura) && bloqueio('A fatura está sem competência.', NA_FATURA),
    retencoes !== null && bloqueio(retencoes, NA_FATURA),
  )

function problemasDaEmpresa({ empresa }: Pick<ContextoDaNota, 'empresa'>): ProblemaDaNota[] {
  // Returns at once because the checks below all read the company.
  if (!empresa)
    return [bloqueio('Não se sabe que empresa emite esta fatura.', 'Escolha a empresa no contrato.', 'contratos')]
  const { provedor, municipioIbge } = dadosFiscaisDaEmpresa(empresa)
  const noCadastro = (texto: string) => bloqueio(texto, 'Corrija o cadastro da empresa.', 'empresas')
  return osQueHa(
    !cnpjValido(empresa.cnpj) && noCadastro(`O CNPJ de ${empresa.nome} é inválido.`),
    !regimeDaEmpresa(empresa) && noCadastro(`Falta o regime tributário de ${comPontoFinal(empresa.nome)}`),
    !provedor && bloqueio(`Falta o caminho por onde ${empresa.nome} emite as notas.`, NO_CARTAO),
    !municipioIbge && bloqueio(`Falta o município em que ${empresa.nome} emite as notas.`, NO_CARTAO),
    (serieDe(empresa) < 1 || serieDe(empresa) > MAIOR_SERIE) &&
      bloqueio(`A série da DPS de ${empresa.nome} tem de ficar entre 1 e ${MAIOR_SERIE}.`, NO_CARTAO),
  )
}

/**
 * The last day of a past competence, otherwise today. With today 2024-07-10, 2024-05 gives
 * 2024-05-31, while 2024-07, a later month or an empty competence gives 2024-07-10. Comparing
 * 'YYYY-MM' as text is enough.
 */
const diaDaNota = (competencia: Mes | '', hoje: Dia): Dia =>
  competencia && competencia < hoje.slice(0, 7) ? ultimoDiaDoMes(competencia) : hoje

/** Falso quando, diga a fatura o que disser, a nota dela seria recusada: falta algo à própria empresa. */
export function emiteNotas(empresa: Empresa, competencia: Mes, hoje: Dia): boolean {
  // The national provider also needs the company's certificate, while the simulated one does not.
  // The company is read as of the note's date, just as `montarRascunhoDaNota` does, so both judge
  // the same record.
  const { provedor } = dadosFiscaisDaEmpresa(empresa)
  const temPorOnde = provedor === 'simulado' || (provedor === 'nacional' && !!empresa.certificadoFiscal)
  return temPorOnde && !problemasDaEmpresa({ empresa: naData(empresa, diaDaNota(competencia, hoje)) }).some(bloqueia)
}

function problemasDoCliente({ cliente, config }: ContextoDaNota): ProblemaDaNota[] {
  if (!cliente) return [bloqueio('O cliente desta fatura não foi encontrado.', NA_FATURA)]
  const tipo = tipoDoDocumento(cliente.cnpj)
  // A bad document blocks the note, but a missing address only warns. `enderecoEscrito` decides
  // where the warning leads: if the address is fully written, the client's record has nothing left
  // to fill in.
  return osQueHa(
    (!tipo || conferirDocumento(cliente.cnpj, tipo) !== null) &&
      bloqueio(
        `O CPF ou CNPJ de ${cliente.nome} está vazio ou inválido.`,
        'Corrija o cadastro do cliente.',
        'clientes',
      ),
    !enderecoDoTomador(cliente, config) &&
      aviso(
        'A nota vai sem o endereço do tomador; a Sefin o exige quando o ISS é retido ou devido no município dele.',
        'Complete o endereço fiscal do cliente; o município tem de estar em Configuração fiscal → Municípios.',
        enderecoEscrito(cliente) ? 'configuracao-fiscal' : 'clientes',
      ),
  )
}

/**
 * Each cause has its own remedy, tested from the most specific: a municipality was read but is not
 * in the table, the contract points to several, or nothing is known.
 */
function semMunicipio({ lido, ambiguo }: MunicipioDaPrestacao): ProblemaDaNota {
  if (lido)
    return bloqueio(`O município do ISS (${lido}) não está na tabela.`, 'Inclua-o em Configuração fiscal → Municípios.')
  if (ambiguo.length)
    return bloqueio(
      `O contrato tem endereços em mais de um município: ${ambiguo.join(', ')}.`,
      'Diga na fatura de que posto ela é.',
    )
  return bloqueio(
    'Não se sabe em que município o ISS é devido.',
    'Preencha a cidade no posto ou no endereço do contrato.',
    'contratos',
  )
}

function problemasDoServico(servico: ServicoFiscal | null, lugar: MunicipioDaPrestacao | null): ProblemaDaNota[] {
  // `lugar` is derived from the service, so without a service both are missing and one message
  // covers them.
  if (!servico || !lugar)
    return [
      bloqueio(
        'O contrato não diz qual é o serviço fiscal da nota.',
        'Escolha o serviço fiscal no contrato.',
        'contratos',
      ),
    ]
  // The national code must have exactly six characters; a missing one fails the same test.
  return osQueHa(
    servico.cTribNac?.length !== 6 && bloqueio(`O serviço "${servico.nome}" está sem o código nacional.`, NO_CATALOGO),
    !lugar.municipio && semMunicipio(lugar),
    !!lugar.tomadorSemEndereco &&
      aviso(
        'O ISS deste serviço é devido no município do tomador, que está sem endereço fiscal: vale o lugar do serviço.',
        'Preencha o endereço fiscal do cliente.',
        'clientes',
      ),
  )
}

/** Em teste só se avisa; uma nota de verdade não sai com o que ninguém confirmou. */
function oQueFaltaConfirmar(
  nota: RascunhoDaNota,
  servico: ServicoFiscal,
  municipio: MunicipioFiscal,
  config: ServicosFiscais,
) {
  // Picks the function by environment: in 'producao' the same sentence blocks, elsewhere it only
  // warns.
  const falta = (item: string) =>
    (nota.ambiente === 'producao' ? bloqueio : aviso)(
      `${item} está a confirmar.`,
      'Um Admin confere com o contador e confirma em Configuração fiscal.',
    )
  // The IBS/CBS settings are looked at only when the draft carries that group.
  return oQueEstaAConfirmar(servico, municipio, nota.ibscbs && config.ibscbs).map(falta)
}

function tomadorDaNota(cliente: Cliente, config: ServicosFiscais): RascunhoDaNota['tomador'] {
  // Only the first e-mail that was read goes on the note. E-mail and address are left out of the
  // object altogether when absent.
  const [[email], endereco] = [lerEmails(cliente.email).emails, enderecoDoTomador(cliente, config)]
  return {
    razaoSocial: cliente.nome.trim(),
    tipo: tipoDoDocumento(cliente.cnpj) === 'PF' ? 'cpf' : 'cnpj',
    documento: limparDocumento(cliente.cnpj),
    ...(email && { email }),
    ...(endereco && { endereco }),
  }
}

/** Ter rascunho não é poder emitir: qualquer problema que bloqueia impede a nota. */
export function montarRascunhoDaNota(
  pedido: ContextoDaNota,
  baseLegal?: BaseParaCalculo,
): { rascunho: RascunhoDaNota | null; problemas: ProblemaDaNota[] } {
  const { fatura, contrato, cliente, posto, config, hoje } = pedido
  const competencia = competenciaDaFatura(fatura)
  const dataCompetencia = diaDaNota(competencia, hoje)
  // The company as it was on the competence date, so a later change of regime does not alter a
  // note for an earlier month. From here on use `empresa` or `contexto`, not `pedido.empresa`.
  const empresa = pedido.empresa && naData(pedido.empresa, dataCompetencia)
  const contexto = { ...pedido, empresa }
  // The post's own id wins; the one written on the invoice serves when the post was not supplied.
  const servico = servicoFiscalDoContrato(contrato ?? undefined, config, posto?.id ?? fatura.postoId)
  const lugar = servico && municipioDaPrestacao({ ...contexto, servico })
  const retencoes = retencoesDaNota(fatura, baseLegal)
  const fiscal = dadosFiscaisDaEmpresa(empresa)
  const regime = regimeDaEmpresa(empresa ?? null)
  // Gathered before the early return, so a caller who gets no draft still learns why.
  const problemas = [
    ...problemasDaFatura(contexto, retencoes.problema),
    ...problemasDaEmpresa(contexto),
    ...problemasDoCliente(contexto),
    ...problemasDoServico(servico, lugar),
  ]
  const [municipio, { provedor }] = [lugar?.municipio, fiscal]
  // Each condition here already has a blocking problem in the list above. Other blocking problems,
  // such as an invalid CNPJ, still let the draft be built. After this point the values are known
  // to be present.
  if (!servico || !municipio || retencoes.problema || !competencia || !empresa || !regime || !provedor || !cliente)
    return { rascunho: null, problemas }

  const fatos = {
    competencia,
    brutoCentavos: brutoDaFatura(fatura),
    retencoes,
    regime,
    fiscal,
    servico,
    municipio,
    contrato,
  }
  // `valores` must come first: the IBS/CBS group, the description and the approximate taxes are
  // all derived from it.
  const { valores, problemas: doIss } = valoresDaNota(fatos, baseLegal)
  const ibscbs = ibsCbsDaNota(fatos, valores, config.ibscbs, baseLegal)
  const cTribMun = servico.cTribMunPorMunicipio?.[municipio.ibge]
  // Without an IBS/CBS group this is false and no property address is sought. When it is true,
  // `imovel` is null if no complete address was found.
  const sobreImovel = ibscbs?.cIndOp === SERVICO_SOBRE_IMOVEL
  const imovel = sobreImovel && enderecoDoImovel(contexto)
  // Optional codes and groups are spread in only when they have a value, so an absent one leaves
  // no key behind.
  const rascunho: RascunhoDaNota = {
    competencia,
    dataCompetencia,
    ambiente: fiscal.ambiente,
    provedor,
    serie: String(serieDe(empresa)),
    prestador: {
      razaoSocial: empresa.nome,
      cnpj: limparDocumento(empresa.cnpj),
      inscricaoMunicipal: fiscal.inscricaoMunicipal,
      municipioIbge: fiscal.municipioIbge,
      regimeId: regime.id,
    },
    tomador: tomadorDaNota(cliente, config),
    servico: {
      itemLc116: servico.itemLc116 ?? '',
      cTribNac: servico.cTribNac ?? '',
      ...(servico.nbs && { nbs: servico.nbs }),
      ...(cTribMun && { cTribMun }),
      descricao: discriminacaoDaNota({ servico, competencia, fatura, local: municipio, valores }),
      municipioPrestacaoIbge: municipio.ibge,
      municipioPrestacaoNome: municipio.nome,
      ufPrestacao: municipio.uf,
    },
    valores,
    tributos: tributosAproximados(regime, valores.issPct, fiscal),
    ...(ibscbs && { ibscbs }),
    ...(imovel && { imovel }),
  }
  // These findings come back as warnings marked with `origem: 'base'`, so they never stop the note
  // by themselves.
  const daBase = conferirCodigosDaNota({
    servico,
    municipioIbge: municipio.ibge,
    cTribMun,
    issPct: regime.opSimpNac === 1 ? valores.issPct : null,
    provedor,
    municipioEmissorIbge: fiscal.municipioIbge,
  })
  // These checks need the finished values or the draft itself. A missing NBS blocks only when
  // there is an IBS/CBS group, and a missing property address blocks unless the provider is
  // 'simulado', where it just warns.
  problemas.push(
    ...doIss,
    ...osQueHa(
      !!ibscbs &&
        !servico.nbs &&
        bloqueio(`O serviço "${servico.nome}" está sem a NBS, que o IBS/CBS exige.`, NO_CATALOGO),
      sobreImovel &&
        !imovel &&
        (provedor === 'simulado' ? aviso : bloqueio)(
          'Falta o endereço do imóvel em que o serviço é prestado, que o IBS/CBS exige.',
          'Preencha CEP, rua, número e bairro no endereço do contrato, ou no do posto da fatura.',
          'contratos',
        ),
    ),
    ...oQueFaltaConfirmar(rascunho, servico, municipio, config),
    ...daBase.map(({ texto, comoCorrigir }) => ({ ...aviso(texto, comoCorrigir), origem: 'base' as const })),
  )
  return { rascunho, problemas }
}
