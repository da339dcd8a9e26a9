/*
 * Generates the badge part of the demonstration data: two models and a signature per company,
 * portraits for some employees, and issued badges in each state a reader of the QR can meet.
 * Portraits are made first, because badges in good standing go only to people who have one. Models
 * and badges are tied by ids built from the same company id, and dates are counted back from the
 * given day, so the states hold whenever the data is generated.
 */
import { LINKS, linkDoToken } from '@nuvem/servidor/links'
import { quemSeMostra } from '@/cadastro/demonstracao/primeiros'
import { estaAtivaEm, estaDesligada } from '@/cadastro/situacaoDaPessoa'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { semFreelancers } from '@/cadastro/vinculo'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { assinaturaDeExemplo } from '@/data/demonstracao/foto'
import { type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { AMBIENTE_DE_DEMONSTRACAO, QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { retratoDeExemplo } from '@/data/demonstracao/retrato'
import type { EstadoDoCracha } from './conferir/tipos'
import { modeloDoPronto, modelosProntos } from './prontos/modelosProntos'
import { DEZ_ANOS, FINALIDADE, LETRAS_DO_TOKEN } from './servidor/crachaNaMesa'
import type { CrachaEmitido, CrachasConfig, ModeloDeCracha } from './tipos'

const UM_RETRATO_EM = 6
const CRACHAS_POR_ESTADO = 4

/**
 * The assertion relies on the id being in the ready-made list; a renamed template would arrive as
 * undefined.
 */
const pronto = (id: string) => modelosProntos.find(modelo => modelo.id === id)!

/** O de vigilante é o padrão de quem tem vigilantes. */
function modelosDa({ id: empresaId, apelido = '', cor = '' }: Empresa, temVigilantes: boolean): ModeloDeCracha[] {
  const comum = { cor, empresaId }
  const guarda = modeloDoPronto(
    pronto('minimo'),
    { ...comum, nome: `Vigilante · ${apelido}`, paraVigilante: true },
    'exemplo',
  )
  const geral = modeloDoPronto(
    pronto('frente-e-verso'),
    { ...comum, nome: `Equipe · ${apelido}`, paraVigilante: false },
    'exemplo',
  )
  // These ids replace the generated ones and must keep matching the modeloId written by
  // crachaDeExemplo. Exactly one of the two models is the default.
  return [
    { ...guarda, id: `modelo-vigilante-${empresaId}`, padrao: temVigilantes },
    { ...geral, id: `modelo-equipe-${empresaId}`, padrao: !temVigilantes },
  ]
}

const ehVigilante = ({ cargo }: Funcionario) => cargo === 'Vigilante'

function crachaDeExemplo(pessoa: Funcionario, empresa: Empresa, emissaoISO: Dia, extras: Partial<CrachaEmitido> = {}) {
  const { id: funcionarioId, nome, cargo = '', cnvNumero, cnvValidade } = pessoa
  const guarda = ehVigilante(pessoa)
  // The id joins person and day, so one person can hold two badges from different days. The batch
  // id depends on the day alone: 'lote' plus six digits is ten characters, or twenty hex digits,
  // so badges of the same day share a batch. The cnv data goes in just for guards who have it, and
  // extras come last so that they can override the rest.
  const cracha: CrachaEmitido = {
    id: `cracha-${funcionarioId}-${emissaoISO}`,
    loteId: Buffer.from(`lote${emissaoISO.replaceAll('-', '').slice(2)}`)
      .toString('hex')
      .padEnd(20, '0')
      .slice(0, 20),
    funcionarioId,
    empresaId: empresa.id,
    modeloId: `modelo-${guarda ? 'vigilante' : 'equipe'}-${empresa.id}`,
    emissaoISO,
    registradoEm: `${emissaoISO}T13:00:00.000Z`,
    registradoPor: QUEM_ENTRA.rh.uid,
    impresso: {
      nome,
      funcao: cargo,
      empresa: empresa.nome,
      ...(guarda && cnvNumero && { cnv: cnvNumero }),
      ...(guarda && cnvValidade && { cnvValidade }),
    },
    ...extras,
  }
  return documento('crachas_emitidos', cracha)
}

/** O endereço de um crachá de cada estado, que se sabe sem imprimir: "/cracha/demonstracao/validoDeExemplo000…". */
function linkDeExemplo(estado: EstadoDoCracha, alvo: string, ambiente: string, hoje: Dia): DocumentoDeExemplo {
  // The token depends on the state alone, so there can be no more than one example link per state.
  const token = `${estado}DeExemplo`.padEnd(LETRAS_DO_TOKEN, '0')
  const ate = Date.parse(somarDias(hoje, DEZ_ANOS))
  return documento(`/${LINKS}`, linkDoToken(token, { ambiente, finalidade: FINALIDADE, alvo }, ate))
}

function crachasEmitidos(
  hoje: Dia,
  pessoas: readonly Funcionario[],
  empresas: readonly Empresa[],
  comRetrato: ReadonlySet<string>,
  ambiente: string,
): DocumentoDeExemplo[] {
  const empresaDe = new Map(empresas.map(empresa => [empresa.id, empresa]))
  // People whose company is unknown are filtered out before the cut to four, which makes the
  // assertions in the map hold. The order of pessoas decides who is chosen.
  const alguns = (quais: (pessoa: Funcionario) => boolean, dias: number, extras?: Partial<CrachaEmitido>) =>
    pessoas
      .filter(pessoa => empresaDe.has(pessoa.empresaId ?? '') && quais(pessoa))
      .slice(0, CRACHAS_POR_ESTADO)
      .map(pessoa => crachaDeExemplo(pessoa, empresaDe.get(pessoa.empresaId!)!, somarDias(hoje, -dias), extras))
  const naEquipe = (pessoa: Funcionario) => estaAtivaEm(pessoa, hoje)
  // ISO days compare correctly as text. A licence that ends today is not yet expired, and a person
  // without one never counts as expired.
  const vencida = ({ cnvValidade }: Funcionario) => !!cnvValidade && cnvValidade < hoje
  // The replacement falls on the day the valid badges were issued, one hour after their 13:00
  // registration.
  const trocadoEm = `${somarDias(hoje, -90)}T14:00:00.000Z`
  const emDia = (pessoa: Funcionario) => comRetrato.has(pessoa.id) && naEquipe(pessoa) && !vencida(pessoa)
  // The first two groups use the same filter and so pick the same people: a badge from 400 days
  // ago, revoked, and its successor from 90 days ago.
  const porEstado: [EstadoDoCracha, DocumentoDeExemplo[]][] = [
    // Os mesmos, de antes e de depois da troca.
    ['revogado', alguns(emDia, 400, { revogadoEm: trocadoEm, revogadoPor: QUEM_ENTRA.rh.uid })],
    ['valido', alguns(emDia, 90)],
    ['desligado', alguns(pessoa => estaDesligada(pessoa, hoje), 420)],
    ['vencido', alguns(pessoa => naEquipe(pessoa) && ehVigilante(pessoa) && vencida(pessoa), 200)],
  ]
  // Noutro ambiente com estes exemplos, um endereço que todos sabem não abre nada.
  const comLink = ambiente === AMBIENTE_DE_DEMONSTRACAO
  // The link goes to the first badge of each group; an empty group produces no link.
  return porEstado.flatMap(([estado, crachas]) => [
    ...crachas,
    ...crachas.slice(0, comLink ? 1 : 0).map(({ id }) => linkDeExemplo(estado, id, ambiente, hoje)),
  ])
}

/** Os de quem se vê primeiro, e outros espalhados pela equipe. */
function retratos(pessoas: readonly Funcionario[], hoje: Dia, ambiente: string): DocumentoDeExemplo[] {
  const aVista = quemSeMostra(pessoas, hoje)
  const ativas = pessoas.filter(pessoa => estaAtivaEm(pessoa, hoje))
  // The index counts active people only, so positions 0, 6, 12 and so on get a portrait besides
  // those in aVista. Without a recorded sex the portrait falls back to 'M'.
  return ativas
    .filter(({ id }, i) => aVista.has(id) || i % UM_RETRATO_EM === 0)
    .map(({ id, esocial }) => ({
      colecao: 'funcionarios',
      id,
      dados: {},
      arquivo: {
        caminho: `orgs/${ambiente}/funcionarios/${id}/retrato.png`,
        bytes: retratoDeExemplo(id, esocial?.sexo ?? 'M'),
        campo: 'fotoUrl',
      },
    }))
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'escalas'],
  gerar(hoje, acervo, ambiente) {
    const empresas = acervo<Empresa>('empresas')
    // Freelancers are left out here, so they get no portrait or badge and do not influence which
    // model is the default.
    const pessoas = semFreelancers(acervo<Funcionario>('funcionarios'))
    // Dated 420 days back at 12:00, an hour before the oldest example badge is registered.
    const assinatura = (id: string) => ({
      nome: QUEM_ENTRA.admin.nome,
      cargo: 'Administradora',
      rubricaDataUrl: assinaturaDeExemplo(`crachás de ${id}`),
      atualizadaEm: `${somarDias(hoje, -420)}T12:00:00.000Z`,
      atualizadaPor: QUEM_ENTRA.admin.nome,
    })
    const config: CrachasConfig & { id: string } = {
      id: 'crachas',
      modelos: empresas.flatMap(empresa =>
        modelosDa(
          empresa,
          pessoas.some(pessoa => pessoa.empresaId === empresa.id && ehVigilante(pessoa)),
        ),
      ),
      assinaturas: Object.fromEntries(empresas.map(({ id }) => [id, assinatura(id)])),
    }
    const fotos = retratos(pessoas, hoje, ambiente)
    const comRetrato = new Set(fotos.map(({ id }) => id))
    return [documento('config', config), ...fotos, ...crachasEmitidos(hoje, pessoas, empresas, comRetrato, ambiente)]
  },
}
