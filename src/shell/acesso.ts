import type { MudancaDeDocumento, TabelaDeAcesso } from '@nuvem/comum/acesso'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { ehCriacao, mudou, naoApaga, naoMudou } from '@nuvem/comum/mudanca'
import { type Ator, cuidaDaPlataforma, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { cuidaDosRelogios, ehDaCentralDeAparelhos } from './aparelho/central'

const ehAdmin = (quem: Ator) => temPapel(quem, 'Admin')
const semPerfilAqui = ({ tipo }: Ator) => tipo === 'portal' || tipo === 'contador'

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

export const acesso: TabelaDeAcesso<Ator> = {
  '/orgs': {
    le: quem => quem.orgId !== '' || quem.isSuperAdmin,
    linhas: quem => (cuidaDaPlataforma(quem) ? [] : [[CAMPO_ID, '==', quem.orgId]]),
    // Como a empresa anda com o contador não é assunto de quem a contrata, nem do portal do colaborador.
    ocultos: ({ tipo, role, isSuperAdmin }) => [
      ...(tipo === 'portal' || role === 'Cliente' ? ['centralContador'] : []),
      ...(isSuperAdmin ? [] : ['adminEmail']),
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
    // O perfil nasce com a conta, no servidor; o de um aparelho, só no pareamento. Ninguém se tira do ambiente.
    escreve: (quem, { id, antes, depois }) =>
      ehAdmin(quem) &&
      antes !== null &&
      antes.role !== 'Dispositivo' &&
      depois?.role !== 'Dispositivo' &&
      (depois !== null || id !== quem.uid),
    soServidor: ['uid', 'email', 'loginUsuario', 'dispositivoTipo', 'dispositivoId', 'eventoLocalId'],
    indices: [['nome'], ['role'], ['funcionarioId'], ['clienteId'], ['grupoId'], ['permissoes.papeisExtras[]']],
  },
  grupos: { ...leituraDe('grupos'), escreve: ehAdmin },
  aparelhos: {
    // O registro é do aparelho, seja quem for que entre nele: o bloqueio vale para a próxima pessoa também.
    le: quem => quem.role !== null || quem.isSuperAdmin,
    linhas: (quem, porId) => (porId ? [] : leituraDe('aparelhos').linhas(quem)),
    // Por onde chegam os avisos: só o servidor precisa saber.
    ocultos: () => ['fcmToken', 'fcmSessao'],
    // A central mostra quem usa cada aparelho: ninguém põe ali outra pessoa.
    escreve: (quem, mudanca) => ehDaCentralDeAparelhos(quem) || ehNoticiaDoProprio(quem, mudanca),
    soServidor: ['alertaDeBateria'],
    indices: [['dispositivoTipo'], ['usuarioUid']],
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
  layout: { le: quem => quem.role !== null || semPerfilAqui(quem) },
  acoes: { le: quem => quem.role !== null },
}
