import {
  type HistoricoDeColecao,
  type MudancaDeDocumento,
  type OutroRegistro,
  type Procura,
  podeEscrever,
  type RegraDaColecao,
} from '@nuvem/comum/acesso'
import { type RegraDeArquivos, UM_MEGA } from '@nuvem/comum/arquivos'
import { type Filtro, iguais } from '@nuvem/comum/consulta'
import { camposMudados, ehCriacao, naoApaga, soMudou } from '@nuvem/comum/mudanca'
import { type Ator, montarAtor } from '@/sessao/permissoes/ator'
import { idsDosGrupos, O_QUE_DA_ACESSO } from '@/sessao/permissoes/perfil'
import type { Grupo, PerfilDeUsuario } from '@/sessao/tipos'
import { ehDiaIso } from '../calendario/dias'
import { diaNoFuso, paraMs } from '../calendario/fuso'
import { desdeQuandoEntrega, oQueValia } from './antesDeMudar'
import { comOsDonosDeEntao, outroDeEntao, procurarDonos } from './donosDeAntes'
import { MAIOR_DEMORA_MS } from './horaDoAparelho'

export const ACESSOS_DE_ANTES = 'usuarios_anteriores'
export const GRUPOS_DE_ANTES = 'grupos_anteriores'

const DO_ACESSO = ['ativo', ...O_QUE_DA_ACESSO] as const

type Acesso = Pick<PerfilDeUsuario, (typeof DO_ACESSO)[number]>

/** O telefone de quem perdeu o acesso ainda traz o que se fez com ele. */
export const contarAcessoDeAntes: HistoricoDeColecao['contar'] = ({ id, antes, depois }, _autor, agora) => {
  if (!antes || antes.role === 'Dispositivo') return null
  const mudou = DO_ACESSO.some(campo => !iguais(antes[campo] ?? null, depois?.[campo] ?? null))
  if (!mudou) return null
  const acesso = DO_ACESSO.flatMap(campo => (antes[campo] === undefined ? [] : [[campo, antes[campo]]]))
  return { ...Object.fromEntries(acesso), uid: id, ate: agora }
}

/** O que um grupo dava, e a quem limitava, antes de mudar ou de se apagar. */
export const contarGrupoDeAntes: HistoricoDeColecao['contar'] = ({ id, antes, depois }, _autor, agora) =>
  antes && !(depois && iguais(antes.permissoes ?? null, depois.permissoes ?? null))
    ? { grupoId: id, permissoes: antes.permissoes ?? {}, ate: agora }
    : null

const NUNCA = Number.NEGATIVE_INFINITY
const COMECO_DE_INSTANTE = /^\d{4}-\d\d-\d\dT\d\d:/

/** A hora do último gesto que está no que se grava. As do servidor têm outra forma: são de quando chegou. */
function ultimoInstante(valor: unknown, antesDe = Number.POSITIVE_INFINITY): number {
  if (typeof valor === 'string') {
    const ms = COMECO_DE_INSTANTE.test(valor) ? paraMs(valor) : null
    return ms !== null && ms < antesDe ? ms : NUNCA
  }
  if (typeof valor !== 'object' || valor === null) return NUNCA
  return Object.values(valor).reduce<number>((ate, dentro) => Math.max(ate, ultimoInstante(dentro, antesDe)), NUNCA)
}

function instanteDoGesto(mudanca: MudancaDeDocumento): number {
  const { depois } = mudanca
  const doGesto = ultimoInstante(camposMudados(mudanca).map(campo => depois?.[campo]))
  // Um texto não diz a sua hora: é do que se estava a fazer, e não do que está marcado para depois.
  return doGesto === NUNCA ? ultimoInstante(depois, Date.now()) : doGesto
}

/** Diz que é de antes, e de um dia que só veio depois. */
const falaDeDepois =
  ({ depois }: MudancaDeDocumento) =>
  (instante: number): boolean =>
    ehDiaIso(depois?.data) && depois.data > diaNoFuso(instante)

/** Quem grava, com o que podia quando o fez; nulo se isso mudou há tanto que já teve tempo de o entregar. */
function quemEraEntao(
  quem: Ator,
  mudanca: MudancaDeDocumento,
  feitoEm: number,
  outro: OutroRegistro,
  procurar: Procura,
): Ator | null {
  if (!quem.perfil) return null
  const acesso = oQueValia<Acesso>(procurar, ACESSOS_DE_ANTES, ['uid', quem.uid], feitoEm)
  const perfil: PerfilDeUsuario = { ...quem.perfil }
  for (const campo of acesso ? DO_ACESSO : []) {
    delete perfil[campo]
    if (campo in acesso!) Object.assign(perfil, { [campo]: acesso![campo] })
  }
  const mudaram = acesso ? [acesso.ate] : []
  const grupos = idsDosGrupos(perfil).flatMap(id => {
    const deAntes = oQueValia<Pick<Grupo, 'permissoes'>>(procurar, GRUPOS_DE_ANTES, ['grupoId', id], feitoEm)
    if (deAntes) mudaram.push(deAntes.ate)
    const grupo = deAntes ?? outro('grupos', id)
    return grupo ? [{ ...grupo, id } as Grupo] : []
  })
  if (!mudaram.length) return quem
  if (mudaram.some(ate => ate < desdeQuandoEntrega() || falaDeDepois(mudanca)(ate))) return null
  return montarAtor({ conta: quem, orgId: quem.orgId, perfil, grupos, padroesDasAcoes: quem.padroesDasAcoes })
}

type DaRua = (mudanca: MudancaDeDocumento, era: Ator) => boolean

/** A volta que se começou neste telefone, ou que outro do mesmo posto deixou a meio: as dos outros, só quem manda as muda. */
const daVoltaDele: DaRua = ({ antes, depois }, { uid, perfil }) => {
  const aqui = perfil?.postoId || perfil?.funcionarioId
  const deQuem = antes?.visivelA
  return (
    !!depois && (!antes || antes.iniciadaPorUid === uid || (!!aqui && Array.isArray(deQuem) && deQuem.includes(aqui)))
  )
}

/** Comprar um bem, dar-lhe baixa e desfazer um engano é do escritório. */
const COM_UM_BEM_NA_MAO: ReadonlySet<unknown> = new Set([
  'entrega',
  'devolucao',
  'transferencia',
  'contagem',
  'ocorrencia',
])

const DE_QUEM_FAZ_A_ORDEM = [
  'situacao',
  'ativa',
  'iniciadaEm',
  'executadaEm',
  'concluidaEm',
  'esperaMs',
  'pausa',
  'aceite',
  'recusa',
  'responsavelId',
  'responsavelNome',
  'checklist',
  'evidencias',
  'historico',
  'atualizadoEm',
]
const ETAPAS_NA_RUA: ReadonlySet<unknown> = new Set(['execucao', 'pausada', 'aceite', 'recusada', 'concluida'])

/** Fazer a ordem até o cliente a aceitar, ou não. Cancelá-la, reabri-la e dizer quem a faz é de quem a manda fazer. */
const daOrdemQueFaz: DaRua = (mudanca, { uid }) => {
  const { antes, depois } = mudanca
  return (
    soMudou(mudanca, DE_QUEM_FAZ_A_ORDEM) &&
    (antes!.situacao === depois!.situacao || ETAPAS_NA_RUA.has(depois!.situacao)) &&
    [antes!.responsavelId, uid].includes(depois!.responsavelId)
  )
}

/**
 * O que se faz com o telefone, e pode esperar nele por sinal. Quem corrige, decide ou trata do que é dos outros escolhe as
 * datas, e escolheria uma em que ainda podia: disso só entra o que nasce na rua.
 */
const FEITAS_NA_RUA: Readonly<Record<string, DaRua>> = {
  abastecimentos: ehCriacao,
  ativos_eventos: mudanca => ehCriacao(mudanca) && COM_UM_BEM_NA_MAO.has(mudanca.depois?.tipo),
  checklists_assinaturas: ehCriacao,
  checklists_execucoes: ehCriacao,
  despesas_campo: naoApaga,
  despesas_campo_fotos: ehCriacao,
  eventos_rota_fotos: ehCriacao,
  eventos_rotas_execucoes: naoApaga,
  frota_assinaturas: ehCriacao,
  frota_manutencoes: mudanca => ehCriacao(mudanca) && mudanca.depois?.origem === 'aviso',
  ordens_servico: daOrdemQueFaz,
  patrimonio_auditorias: ({ antes }, { uid }) => !antes || antes.abertaPorUid === uid,
  pontos: mudanca => ehCriacao(mudanca) && !!mudanca.depois?.nsr,
  rondas_alteracoes: ehCriacao,
  rondas_execucoes: daVoltaDele,
  rondas_fotos: ehCriacao,
  rondas_justificativas: mudanca => ehCriacao(mudanca) || mudanca.antes?.pendente === true,
  visitas_execucoes: naoApaga,
  vistorias: ehCriacao,
}

/**
 * O que alguém fez enquanto podia entra, mesmo que já não possa quando o telefone volta a ter sinal: mudou o acesso dele, ou o posto,
 * a pessoa ou o carro passou entretanto a outro cliente ou a outra empresa.
 */
export function comoPodiaEntao(colecao: string, regra: RegraDaColecao<Ator>): RegraDaColecao<Ator> {
  const daRua = Object.hasOwn(FEITAS_NA_RUA, colecao) && FEITAS_NA_RUA[colecao]
  if (!daRua) return regra
  return {
    ...regra,
    gravaForaDasLinhas: true,
    escreve: (quem, mudanca, outro, procurar = () => []) => {
      if (podeEscrever(regra, quem, mudanca, outro, procurar)) return true
      const feitoEm = instanteDoGesto(mudanca)
      if (feitoEm < Date.now() - MAIOR_DEMORA_MS) return false
      const era = quemEraEntao(quem, mudanca, feitoEm, outro, procurar)
      if (!era) return false
      const donoDeEntao = procurarDonos({ feitoEm, falaDeDepois: falaDeDepois(mudanca) }, procurar)
      const deEntao = comOsDonosDeEntao(mudanca, regra.herda ?? [], donoDeEntao)
      return daRua(deEntao, era) && podeEscrever(regra, era, deEntao, outroDeEntao(outro, donoDeEntao), procurar)
    },
  }
}

const saiuHaPouco = ({ uid }: Ator): Filtro[] => [
  ['uid', '==', uid],
  ['ativo', '==', true],
  ['ate', '>=', desdeQuandoEntrega()],
]

/** O telefone de quem saiu ainda está a entregar: o que ele grava conta-se na trilha, como o dos outros. */
export const entregaAinda = (quem: Ator, procurar: Procura = () => []): boolean =>
  !!quem.perfil && procurar(ACESSOS_DE_ANTES, saiuHaPouco(quem)).length > 0

const PASTAS_DA_RUA: ReadonlySet<string> = new Set([
  'abastecimentos',
  'checklists',
  'checklists_videos',
  'escoltas',
  'ordens_servico',
  'patrimonio/comprovacoes',
  'visitas',
  'vistorias',
])

const comoAntesDeSair = (quem: Ator): Ator =>
  quem.role === null && quem.perfil && !quem.isSuperAdmin
    ? montarAtor({ conta: quem, orgId: quem.orgId, perfil: { ...quem.perfil, ativo: true }, grupos: [] })
    : quem

/** Chega para o que um telefone ainda traz; o resto entra no dia seguinte. */
const ENTREGA_POR_DIA = 300 * UM_MEGA

/** A foto não diz de quando é: entra enquanto entra também o que a cita. */
export const comQuemTrabalhava = (pasta: string, regra: RegraDeArquivos<Ator>): RegraDeArquivos<Ator> =>
  PASTAS_DA_RUA.has(pasta)
    ? {
        ...regra,
        escreve: (quem, caminho) => regra.escreve(comoAntesDeSair(quem), caminho),
        maximoPorDia: quem => (comoAntesDeSair(quem) === quem ? regra.maximoPorDia?.(quem) : ENTREGA_POR_DIA),
        exige: (quem, caminho) => {
          if (comoAntesDeSair(quem) === quem) return regra.exige?.(quem, caminho) ?? null
          return { colecao: ACESSOS_DE_ANTES, grupos: [saiuHaPouco(quem)] }
        },
      }
    : regra
