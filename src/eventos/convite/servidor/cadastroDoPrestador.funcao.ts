/*
 * Lets a person register through a link. Without `envio` it returns what the page asks; with it,
 * the form is checked, the face is compared with the known ones, and the result is either a new
 * ficha or a case in cadastro_bloqueios for the coordination. The case is found again by CPF, so a
 * later attempt meets the decision already taken, and a release lets one registration through. The
 * searches and the photo come before the transaction, which therefore reads the case again to
 * notice what changed meanwhile.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { funcaoPublica, type Meios } from '@nuvem/servidor/funcoes/funcao'
import { idDoResumo } from '@nuvem/servidor/segredos'
import { redeDe, Tentativas } from '@nuvem/servidor/tentativas'
import { z } from 'zod'
import { ehDiaIso } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { emTresCasas } from '@/data/rosto/descritor'
import { duplicidadeFacial } from '@/data/rosto/duplicidadeFacial'
import { reservarChaves } from '@/data/servidor/reservarChaves'
import { soDigitos } from '@/data/texto/basico'
import { formatarCpf, mascaraCpf } from '@/data/texto/documento'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { parecidosNaBase } from '@/ponto/rosto/servidor/identificarRosto'
import { extrasParaGravar } from '../../ajustes/cadastroExigido'
import { conferirLinkDaPagina, quemTemLinkDaPagina } from '../../links/servidor/linkDaPagina'
import { funcoesDosEventos, textosDosEventos } from '../../noite/textosDosLinks'
import type { BloqueioDeCadastro, EventosConfig } from '../../tipos'
import { type CadastroPeloLink, contribuinteDoCadastro, errosDoCadastro } from '../cadastroPeloLink'
import { fiscalDeclarado } from './fiscalDeclarado'
import { marcaDoAmbiente } from './marcaDoAmbiente'
import { pessoaDoCpf } from './pessoaDoCpf'
import { CORPO_COM_ROSTO, guardarRetrato, type RostoDoPedido, rostoDoPedido, rostoParaGravar } from './rostoDoPedido'

/** Uma pessoa se cadastra uma vez; uma sala de recrutamento, dezenas pela mesma rede. */
const porOrigem = new Tentativas(40, 10 * 60_000, 'resource-exhausted')

const texto = (maximo: number) => z.string().max(maximo)
/**
 * This limits only types and sizes; whether the values make sense is left to errosDoCadastro. The
 * '' in `ehMei` and `outraFonte` lets an unanswered choice get that far instead of failing here.
 */
const ficha = z.object({
  nome: texto(160),
  cpf: texto(20),
  telefone: texto(30),
  dataNascimento: texto(10),
  endereco: texto(240),
  email: texto(160),
  funcoes: z.array(texto(60)).max(30),
  cnvNumero: texto(40),
  cnvValidade: texto(10),
  reciclagemValidade: texto(10),
  pixTipo: z.enum(['cpf', 'celular', 'email', 'aleatoria']),
  pixChave: texto(100),
  extras: z.record(texto(80), z.union([texto(2000), z.number(), z.boolean(), z.array(texto(200)).max(50)])),
  nit: texto(20),
  ehMei: z.enum(['sim', 'nao', '']),
  outraFonte: z.enum(['nao', 'sim_no_teto', 'sim_em_parte', 'nao_sei', '']),
  aceite: z.boolean(),
})

const EM_ANALISE =
  'O seu cadastro já foi enviado e está com a coordenação. Espere o contato dela antes de tentar de novo.'

const NAO_ACEITO = 'O seu cadastro não foi aceito. Fale com a coordenação.'

const JA_TEM_FICHA = 'Este CPF já tem cadastro. Peça à coordenação o link de atualização.'

const FALTA_O_ROSTO = 'Este CPF já tem cadastro, mas falta a foto do seu rosto. Peça à coordenação para a tirar.'

/**
 * Builds the normalised fields that go into the ficha or, for a case, into `pendente`. Both paths
 * use the same result, so a change here reaches both.
 */
function dadosDaFicha(form: CadastroPeloLink, config: EventosConfig, agora: string) {
  const cpf = formatarCpf(soDigitos(form.cpf))
  // An unusable date becomes false and an empty text stays ''. The filter below drops both, so the
  // ficha gets no key for them instead of a blank one.
  const preenchidos = {
    dataNascimento: form.dataNascimento,
    endereco: form.endereco.trim(),
    email: form.email.trim(),
    cnvNumero: form.cnvNumero.trim(),
    // De quem não é vigilante ninguém cobrou estas datas.
    cnvValidade: ehDiaIso(form.cnvValidade) && form.cnvValidade,
    reciclagemValidade: ehDiaIso(form.reciclagemValidade) && form.reciclagemValidade,
  }
  // Functions that the config does not offer are dropped silently here; executar refuses when none
  // is left. With pixTipo 'cpf' the key is the formatted CPF, whatever was typed in pixChave.
  return {
    nome: form.nome.trim().replace(/\s+/g, ' '),
    cpf,
    telefone: form.telefone.trim(),
    funcoes: form.funcoes.filter(funcao => funcoesDosEventos(config).includes(funcao)),
    ...Object.fromEntries(Object.entries(preenchidos).filter(([, valor]) => valor)),
    pixTipo: form.pixTipo,
    pixChave: form.pixTipo === 'cpf' ? cpf : form.pixChave.trim(),
    camposExtras: extrasParaGravar(form.extras, config, form.funcoes),
    consentimentoEm: agora,
  }
}

const oQueAPaginaPergunta = async (banco: Banco, orgId: string, config: EventosConfig) => ({
  marca: await marcaDoAmbiente(banco, orgId),
  funcoes: funcoesDosEventos(config),
  textos: textosDosEventos(config as Record<string, unknown>),
  campos: config.camposCadastro ?? [],
  obrigatorios: config.camposObrigatorios ?? [],
  pedeDadosDoRecibo: !!config.pedeDadosDoRecibo,
})

/**
 * Everything here is prepared before the transaction, so if its body runs again it writes the same
 * id, time and photo.
 */
interface CadastroFeito {
  raiz: string
  id: string
  dados: ReturnType<typeof dadosDaFicha>
  fotoUrl: string | null
  rosto: RostoDoPedido
  contribuinte: ReturnType<typeof contribuinteDoCadastro>
  agora: string
}

interface QuemPareceSer {
  nome?: string
  /**
   * Lower means more alike: deQuemPareceSer sorts by it and keeps the first.
   */
  dist: number
  bloqueada: boolean
}

/**
 * A porta reconhece a pessoa por qualquer das leituras: basta uma ser o rosto de outra ficha. Da que está bloqueada, basta que a
 * porta a pudesse tomar por ela: quem volta com outro CPF e uma foto pior não passa por pouco.
 */
async function deQuemPareceSer(
  meios: Pick<Meios, 'banco'>,
  orgId: string,
  { descriptor, amostras }: RostoDoPedido,
): Promise<QuemPareceSer | undefined> {
  const leituras = [descriptor, ...amostras].map(leitura => parecidosNaBase(meios, orgId, 'biometria_eventos', leitura))
  const achados = await Promise.all(leituras)
  // When no leitura has a closest face, the query for blocked fichas is skipped.
  if (!achados.some(({ melhor }) => melhor)) return undefined
  const bloqueadas = await meios.banco.buscar(`orgs/${orgId}/prestadores`, {
    filtros: [['status', '==', 'Bloqueado']],
  })
  // For an ordinary ficha only the decision 'barrar' counts. The same person may come out once per
  // leitura, which the sort at the end settles.
  const iguais = achados.flatMap(achado => {
    if (!achado.melhor || duplicidadeFacial(achado).decisao !== 'barrar') return []
    const { funcionarioId, nome, dist } = achado.melhor
    return [{ nome, dist, bloqueada: bloqueadas.some(({ id }) => id === funcionarioId) }]
  })
  // For blocked fichas duplicidadeFacial is not asked: an entry in `distancias` is enough, whether
  // or not that ficha was the closest one.
  const parecidas = bloqueadas.flatMap(({ id, nome }) =>
    achados.flatMap(({ distancias }) => {
      const dist = distancias.get(id)
      return dist === undefined ? [] : [{ nome, dist, bloqueada: true }]
    }),
  )
  // Both lists compete on distance alone: with 0.42 from one and 0.31 from the other, the 0.31
  // entry is returned and ends up in the case. Two empty lists give undefined, meaning nobody
  // similar.
  return [...iguais, ...parecidas].sort((a, b) => a.dist - b.dist)[0]
}

/** O rosto é o de outra ficha: a coordenação decide, com o que a pessoa preencheu. */
function guardarCaso(
  t: Transacao,
  caminho: `${string}/cadastro_bloqueios/${string}`,
  { dados, fotoUrl, rosto, contribuinte, agora }: CadastroFeito,
  parecido: QuemPareceSer,
): void {
  const { descriptor, descriptorV2, amostras } = rosto
  // The release fields start as null because executar reads them on the next attempt: `liberadoEm`
  // filled with `liberadoUsadoEm` still null is one unused release. `pendente` keeps the form
  // together with the face readings.
  t.gravar(caminho, {
    em: agora,
    nome: dados.nome,
    cpfMascarado: mascaraCpf(soDigitos(dados.cpf)),
    telefone: dados.telefone,
    temCadastro: true,
    pendente: { ...dados, descriptor, descriptorV2, amostras, contribuinte },
    distancia: emTresCasas(parecido.dist),
    matchNome: parecido.nome ?? '',
    matchBloqueado: parecido.bloqueada,
    ...(fotoUrl && { fotoTentativaUrl: fotoUrl }),
    liberadoEm: null,
    liberadoPor: null,
    liberadoUsadoEm: null,
  })
}

/**
 * Writes the ficha, its biometria and, when there is a contribuinte, the fiscal record in one
 * transaction, so they appear together or not at all. The biometria has an id of its own and
 * points back through `funcionarioId`, while the fiscal record reuses the ficha's id.
 */
function criarFicha(t: Transacao, { raiz, id, dados, fotoUrl, rosto, contribuinte, agora }: CadastroFeito): void {
  t.criar(`${raiz}/prestadores/${id}`, {
    ...dados,
    ...(fotoUrl && { fotoUrl }),
    status: 'Ativo',
    temBiometria: true,
    biometriaAtualizadaEm: agora,
    origemCadastro: 'link',
    criadoEm: new Date(),
    atualizadoEm: new Date(),
  })
  t.criar(`${raiz}/biometria_eventos/${novoId()}`, {
    funcionarioId: id,
    nome: dados.nome,
    fotoUrl,
    ...rostoParaGravar(rosto, agora),
  })
  if (contribuinte) t.criar(`${raiz}/prestadores_fiscal/${id}`, fiscalDeclarado(id, contribuinte, agora))
}

/** A página em que a pessoa se cadastra sozinha: sem `ficha`, o que ela pergunta; com ela, o cadastro. */
export default funcaoPublica({
  entrada: z.object({
    orgId: texto(128),
    token: texto(64),
    envio: z.object({ ficha, rosto: rostoDoPedido }).optional(),
  }),
  corpoMaximo: CORPO_COM_ROSTO,
  quemManda: quemTemLinkDaPagina('cadastro'),
  async executar({ orgId, token, envio }, meios) {
    const { banco, origem } = meios
    const rede = redeDe(origem)
    // Only opening the page gives the unit back; a submission keeps it spent, whether it succeeds
    // or not.
    porOrigem.contar(rede)
    await conferirLinkDaPagina(banco, 'cadastro', orgId, token)
    const raiz = `orgs/${orgId}`
    const config: EventosConfig = (await banco.ler(`${raiz}/config/eventos`)) ?? {}
    if (!envio) {
      porOrigem.devolver(rede)
      return oQueAPaginaPergunta(banco, orgId, config)
    }

    const form = envio.ficha as CadastroPeloLink
    recusarSe(primeiroErro(errosDoCadastro(form, config)))
    const agora = agoraEmISO()
    const dados = dadosDaFicha(form, config, agora)
    // Tested on the filtered list and not on the form, since every chosen function may have been
    // dropped by dadosDaFicha.
    recusarSe(!dados.funcoes.length && 'Escolha ao menos uma função.')
    const cpf = soDigitos(form.cpf)
    // The key uses only the digits of the CPF, so the same number typed with or without
    // punctuation leads to the same case.
    const bloqueio = `${raiz}/cadastro_bloqueios/${idDoResumo(`${orgId}/${cpf}`)}` as const
    const parecido = await deQuemPareceSer(meios, orgId, envio.rosto)

    // Made this early because the photo path needs it too. A registration held as a case also uses
    // it for its photo folder, although the case itself is keyed by CPF.
    const id = novoId()
    const pasta = (colecao: string) => `${raiz}/${colecao}/${id}/retrato-${Date.parse(agora)}.jpg`
    // Quem já tem ficha parece com ela: não é um caso para a coordenação, que só poderia recusá-lo.
    const jaCadastrada = await pessoaDoCpf(meios, orgId, cpf)
    recusarSe(jaCadastrada && (jaCadastrada.temRosto ? JA_TEM_FICHA : FALTA_O_ROSTO))
    const caso = await banco.ler<BloqueioDeCadastro>(bloqueio)
    // A release works once: it needs `liberadoEm` filled and `liberadoUsadoEm` still empty.
    const liberado = !!caso?.liberadoEm && !caso.liberadoUsadoEm
    // The order gives a release the last word: a case marked 'recusado' but with an unused release
    // passes both lines. Without a release, 'recusado' gets its own message, 'aceito' goes on, and
    // anything else is still under review.
    recusarSe(!liberado && caso?.decisao === 'recusado' && NAO_ACEITO)
    recusarSe(caso && !liberado && caso.decisao !== 'aceito' && EM_ANALISE)
    // An unused release lets the registration through in spite of the resemblance.
    const barrar = !!parecido && !liberado
    // Kept outside the transaction so that running its body again would not store the photo a
    // second time.
    const fotoUrl = await guardarRetrato(
      meios,
      pasta(barrar ? 'cadastro_bloqueios' : 'prestadores'),
      envio.rosto.retrato,
    )
    const contribuinte = contribuinteDoCadastro(form, config.pedeDadosDoRecibo)

    return banco.transacao(async t => {
      // Duas vezes o mesmo toque em "enviar" não fazem duas fichas, nem gastam duas vezes a mesma liberação.
      const agoraMesmo = await t.ler<BloqueioDeCadastro>(bloqueio)
      // If another submission spent the release after the first read, the value went from null to
      // a time and this one stops. `?? null` makes a missing case, undefined and null compare as
      // equal.
      recusarSe((agoraMesmo?.liberadoUsadoEm ?? null) !== (caso?.liberadoUsadoEm ?? null) && EM_ANALISE)
      const feito = { raiz, id, dados, fotoUrl, rosto: envio.rosto, contribuinte, agora }
      if (barrar) {
        // A case that was absent at the first read and exists now came from a parallel submission;
        // without this line it would be overwritten.
        recusarSe(agoraMesmo && !caso && EM_ANALISE)
        guardarCaso(t, bloqueio, feito, parecido)
        return { resultado: 'em-analise' as const }
      }
      // pessoaDoCpf ran before the transaction, so two parallel submissions could both pass it.
      // Reserving the keys here, before criarFicha, is what turns the second one away.
      if (await reservarChaves(t, orgId, { colecao: 'prestadores', id, dados })) throw recusa(JA_TEM_FICHA)
      criarFicha(t, feito)
      // Com a ficha feita, o caso está resolvido: o que a pessoa tinha preenchido antes já não serve a ninguém.
      if (liberado)
        t.atualizar(bloqueio, {
          liberadoUsadoEm: agora,
          decisao: 'aceito',
          decididoPor: caso.liberadoPor ?? '',
          decididoEm: agora,
          pendente: null,
          temCadastro: false,
        })
      return { resultado: 'cadastrado' as const }
    })
  },
})
