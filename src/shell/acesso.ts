import type { MudancaDeDocumento, OutroRegistro, Procura, TabelaDeAcesso } from '@nuvem/comum/acesso'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusarSe } from '@nuvem/comum/erros'
import { ehCriacao, mudou, naoApaga, naoMudou } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import {
  ACESSOS_DE_ANTES,
  contarAcessoDeAntes,
  contarGrupoDeAntes,
  GRUPOS_DE_ANTES,
} from '@/data/offline/acessoDeAntes'
import {
  administraAEmpresaToda,
  administraMaisDoQue,
  daMaisDoQueTem,
  perfilAdministraTudo,
  temLimites,
} from '@/sessao/permissoes/alcance'
import { type Ator, cuidaDaPlataforma, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { camposSoDe } from '@/sessao/permissoes/leitores'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import {
  ficariaSemCliente,
  GRUPO_EXCLUIDO,
  gruposEmQueEntra,
  idsDosGrupos,
  O_QUE_DA_ACESSO,
  SEM_CLIENTE,
} from '@/sessao/permissoes/perfil'
import type { Grupo, PerfilDeUsuario } from '@/sessao/tipos'
import { cuidaDosRelogios, ehDaCentralDeAparelhos } from './aparelho/central'
import { LEITORES_DO_AMBIENTE } from './leitores'

const ehAdmin = (quem: Ator) => temPapel(quem, 'Admin')
const semPerfilAqui = ({ tipo }: Ator) => tipo === 'portal' || tipo === 'contador'

const VINCULOS = { funcionarioId: 'funcionarios', clienteId: 'clientes', postoId: 'postos' } as const

/** `regra` sobre um perfil e os grupos em que ele está. */
function comOsGrupos(regra: typeof daMaisDoQueTem, quem: Ator, dados: DadosCrus, outro: OutroRegistro): boolean {
  const perfil = dados as unknown as PerfilDeUsuario
  const grupos = idsDosGrupos(perfil).flatMap(id => {
    const grupo = outro('grupos', id)
    return grupo ? [{ ...grupo, id } as Grupo] : []
  })
  return regra(quem, perfil, grupos)
}

/** Este perfil, como fica, dá a alguém mais do que `quem` alcança. */
const vaiAlem = (quem: Ator, dados: DadosCrus, outro: OutroRegistro): boolean =>
  comOsGrupos(daMaisDoQueTem, quem, dados, outro)

/** Com os grupos como eram: na mesma gravação, apertar o grupo faria parecer que quem está nele já não administrava tudo. */
const administravaMais = (quem: Ator, dados: DadosCrus, outro: OutroRegistro): boolean =>
  comOsGrupos(administraMaisDoQue, quem, dados, (colecao, id) => outro(colecao, id, 'antes'))

/** A ficha, o cliente ou o posto a que a conta passa a estar ligada não é da parte de quem a liga. */
const ligaAoQueNaoAlcanca = (quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro): boolean =>
  Object.entries(VINCULOS).some(([campo, colecao]) => {
    const id = mudanca.depois?.[campo]
    if (typeof id !== 'string' || !id || !mudou(mudanca, campo)) return false
    return !estaAoAlcance(colecao, quem, { id, dados: outro(colecao, id) ?? {} })
  })

/** O próprio papel e o próprio acesso, outro administrador muda. */
const continuaAdministrando = (mudanca: MudancaDeDocumento): boolean =>
  !mudou(mudanca, 'role') && mudanca.depois?.ativo !== false

const administraTudo = (quem: Ator, dados: DadosCrus, outro: OutroRegistro, quando?: 'antes'): boolean =>
  comOsGrupos(perfilAdministraTudo, quem, dados, (colecao, id) => outro(colecao, id, quando))

/**
 * Lido outra vez na própria gravação: dois administradores que se tirassem o acesso um ao outro ao mesmo tempo deixariam a
 * empresa sem nenhum. A equipe da plataforma não depende do perfil que aqui tenha.
 */
function aindaAdministra(quem: Ator, outro: OutroRegistro): boolean {
  if (quem.isSuperAdmin || !administraAEmpresaToda(quem)) return true
  const eu = outro('usuarios', quem.uid, 'antes')
  return !!eu && administraTudo(quem, eu, outro, 'antes')
}

/** Quem administra a empresa toda não se limita a si: podia não ficar ninguém que lhe devolvesse o resto. */
function seLimitaria(quem: Ator, outro: OutroRegistro): boolean {
  const administra = (quando?: 'antes'): boolean => {
    const eu = outro('usuarios', quem.uid, quando)
    return !!eu && administraTudo(quem, eu, outro, quando)
  }
  return administra('antes') && !administra()
}

/** Quem só cuida de uma parte da empresa não dá o resto a ninguém, nem a si, e não o tira a quem a administra toda. */
const daSoOQueTem = (quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro): boolean => {
  const { antes, depois } = mudanca
  if (!temLimites(quem) || naoMudou(mudanca, [...O_QUE_DA_ACESSO, 'ativo'])) return true
  if (antes && administravaMais(quem, antes, outro)) return false
  if (naoMudou(mudanca, O_QUE_DA_ACESSO) && depois?.ativo !== true) return true
  return !(ligaAoQueNaoAlcanca(quem, mudanca, outro) || vaiAlem(quem, depois!, outro))
}

/** Quem está no grupo, ou já o cita antes de ele existir. */
const quemEstaNoGrupo = (id: string, procurar?: Procura): DadosCrus[] =>
  [
    ...(procurar?.<DadosCrus>('usuarios', [['gruposIds', 'array-contains', id]]) ?? []),
    ...(procurar?.<DadosCrus>('usuarios', [['grupoId', '==', id]]) ?? []),
  ].filter(perfil => idsDosGrupos(perfil).includes(id))

/** Pelos grupos também se dá e se tira acesso a cada um que está neles. */
const grupoDaSoOQueTem = (quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro, procurar?: Procura) =>
  !temLimites(quem) ||
  (!ehCriacao(mudanca) && naoApaga(mudanca) && naoMudou(mudanca, ['permissoes'])) ||
  !quemEstaNoGrupo(mudanca.id, procurar).some(
    perfil => vaiAlem(quem, perfil, outro) || administravaMais(quem, perfil, outro),
  )

/** O aparelho fala de si, e dá por atendido o pedido de atualizar; o resto é da central. */
const ehNoticiaDoProprio = (quem: Ator, mudanca: MudancaDeDocumento): boolean => {
  const { usuarioUid, dispositivoPareadoId, atualizar, atualizarVersaoBase } = mudanca.depois ?? {}
  return (
    quem.role !== null &&
    usuarioUid === quem.uid &&
    (!dispositivoPareadoId || dispositivoPareadoId === quem.perfil?.dispositivoId) &&
    naoMudou(mudanca, ['bloqueado', 'apelido']) &&
    (!atualizar || !mudou(mudanca, 'atualizar')) &&
    (!atualizarVersaoBase || !mudou(mudanca, 'atualizarVersaoBase'))
  )
}

const ENTROU_GENTE = 'Entretanto entrou gente neste grupo. Confira quem é e exclua-o de novo.'

const TIRA_DE_SI = 'O seu próprio papel, e o que você administra, outro administrador muda.'

const SO_DA_CASA = camposSoDe('casa', LEITORES_DO_AMBIENTE)
const SO_DA_PLATAFORMA = camposSoDe('plataforma', LEITORES_DO_AMBIENTE)

export const acesso: TabelaDeAcesso<Ator> = {
  '/orgs': {
    le: quem => quem.orgId !== '' || quem.isSuperAdmin,
    linhas: quem => (cuidaDaPlataforma(quem) ? [] : [[CAMPO_ID, '==', quem.orgId]]),
    ocultos: ({ tipo, role, isSuperAdmin }) => [
      ...(tipo === 'portal' || role === 'Cliente' ? SO_DA_CASA : []),
      ...(isSuperAdmin ? [] : SO_DA_PLATAFORMA),
    ],
    // Um ambiente nasce no servidor, com quem o administra, e não se apaga: os registros dele ficariam sem dono.
    escreve: (quem, mudanca) => cuidaDaPlataforma(quem) && !ehCriacao(mudanca) && naoApaga(mudanca),
    soServidor: ['centralContador'],
  },
  usuarios: {
    // Cada um lê o próprio perfil, também quem ainda espera a liberação: é dele o nome na tela de espera.
    le: quem => quem.orgId !== '',
    linhas: quem =>
      leituraDe('usuarios').le(quem) ? leituraDe('usuarios').linhas(quem) : [[CAMPO_ID, '==', quem.uid]],
    // O perfil nasce com a conta, no servidor, e com ela fica: quem sai desativa-se. O de um aparelho, só no pareamento.
    escreve: (quem, mudanca, outro) => {
      const pode =
        ehAdmin(quem) &&
        aindaAdministra(quem, outro) &&
        naoApaga(mudanca) &&
        mudanca.antes !== null &&
        mudanca.antes.role !== 'Dispositivo' &&
        mudanca.depois?.role !== 'Dispositivo' &&
        daSoOQueTem(quem, mudanca, outro)
      if (!pode) return false
      recusarSe(ficariaSemCliente(mudanca.antes, mudanca.depois!) && SEM_CLIENTE)
      recusarSe(gruposEmQueEntra(mudanca.antes, mudanca.depois).some(id => !outro('grupos', id)) && GRUPO_EXCLUIDO)
      const tiraDeSi = mudanca.id === quem.uid && (!continuaAdministrando(mudanca) || seLimitaria(quem, outro))
      recusarSe(tiraDeSi && TIRA_DE_SI)
      return true
    },
    soServidor: ['uid', 'email', 'emailPorProvar', 'loginUsuario', 'dispositivoTipo', 'dispositivoId', 'eventoLocalId'],
    indices: [
      ['nome'],
      ['role'],
      ['funcionarioId'],
      ['clienteId'],
      ['grupoId'],
      ['gruposIds[]'],
      ['permissoes.papeisExtras[]'],
    ],
  },
  [ACESSOS_DE_ANTES]: {
    le: () => false,
    escreve: () => false,
    historicoDe: { colecao: 'usuarios', contar: contarAcessoDeAntes },
    indices: [['uid', 'ate']],
  },
  [GRUPOS_DE_ANTES]: {
    le: () => false,
    escreve: () => false,
    historicoDe: { colecao: 'grupos', contar: contarGrupoDeAntes },
    indices: [['grupoId', 'ate']],
  },
  grupos: {
    ...leituraDe('grupos'),
    escreve: (quem, mudanca, outro, procurar) => {
      const pode = ehAdmin(quem) && aindaAdministra(quem, outro) && grupoDaSoOQueTem(quem, mudanca, outro, procurar)
      recusarSe(pode && seLimitaria(quem, outro) && TIRA_DE_SI)
      recusarSe(pode && !mudanca.depois && quemEstaNoGrupo(mudanca.id, procurar).length > 0 && ENTROU_GENTE)
      return pode
    },
  },
  aparelhos: {
    // O registro é do aparelho, seja quem for que entre nele: o bloqueio vale para a próxima pessoa também.
    le: quem => quem.role !== null || quem.isSuperAdmin,
    linhas: (quem, porId) => (porId ? [] : leituraDe('aparelhos').linhas(quem)),
    // Por onde chegam os avisos: só o servidor precisa saber.
    ocultos: () => ['fcmToken', 'fcmSessao'],
    // A central mostra quem usa cada aparelho: ninguém põe ali outra pessoa.
    escreve: (quem, mudanca) => ehDaCentralDeAparelhos(quem) || ehNoticiaDoProprio(quem, mudanca),
    soServidor: ['alertaDeBateria', 'degrauAvisado'],
    indices: [
      ['dispositivoTipo'],
      ['usuarioUid'],
      ['tipo'],
      ['dispositivoPareadoId'],
      ['alertaDeBateria.pct'],
      ['degrauAvisado'],
    ],
  },
  aparelhos_segredos: {
    le: () => false,
    escreve: (quem, { id, depois }, outro) =>
      quem.role !== null &&
      outro('aparelhos', id)?.usuarioUid === quem.uid &&
      /^\{"segredo":"[0-9a-f]{64}"\}$/.test(JSON.stringify(depois)),
  },
  dispositivos: {
    ...leituraDe('dispositivos'),
    // Com o código, qualquer navegador se pareia e expulsa o relógio que está na parede.
    ocultos: quem => (ehDaCentralDeAparelhos(quem) ? [] : ['codigo']),
    escreve: cuidaDosRelogios,
  },
}

export const config: RegrasDeConfig = {
  // A marca da empresa aparece também para quem não tem perfil: o portal do colaborador e o contador.
  layout: { le: quem => quem.role !== null || semPerfilAqui(quem), escreve: administraAEmpresaToda },
  acoes: { le: quem => quem.role !== null, escreve: administraAEmpresaToda },
}
