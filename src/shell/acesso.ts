import type { MudancaDeDocumento, TabelaDeAcesso } from '@nuvem/comum/acesso'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { type Ator, atorPode, atorPodeMudar, cuidaDaPlataforma, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import { veSalariosDosCargos } from '@/sessao/permissoes/direitos'

const ehAdmin = (quem: Ator) => temPapel(quem, 'Admin')
const semPerfilAqui = ({ tipo }: Ator) => tipo === 'portal' || tipo === 'contador'
const daCentralDeAparelhos = (quem: Ator) => temPapel(quem, 'Admin', 'Operacional', 'RH')

/** Quem grava cada documento de `config`; os que não estão aqui são do Admin. */
const quemGravaConfig: Readonly<Record<string, (quem: Ator, mudanca: MudancaDeDocumento) => boolean>> = {
  dp: (quem, { antes, depois }) =>
    atorPode(quem, 'dpParametros') &&
    (ehAdmin(quem) || antes?.transferenciaEntreEmpresas === depois?.transferenciaEntreEmpresas),
}

export const acesso: TabelaDeAcesso<Ator> = {
  '/orgs': {
    le: quem => quem.orgId !== '' || quem.isSuperAdmin,
    linhas: quem => (cuidaDaPlataforma(quem) ? [] : [[CAMPO_ID, '==', quem.orgId]]),
    escreve: cuidaDaPlataforma,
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
    indices: [['nome'], ['role'], ['funcionarioId'], ['clienteId']],
  },
  grupos: { ...leituraDe('grupos'), escreve: ehAdmin },
  config: {
    // A marca da empresa aparece também para quem não tem perfil: o portal do colaborador e o contador.
    le: quem => quem.orgId !== '' && (semPerfilAqui(quem) || leituraDe('config').le(quem)),
    linhas: quem => (semPerfilAqui(quem) ? [[CAMPO_ID, 'in', ['layout']]] : leituraDe('config').linhas(quem)),
    // Os cargos de "dp" são de todos; o que cada um paga, só de quem pode ver salários.
    ocultos: quem => (veSalariosDosCargos(quem) ? [] : ['cargosHistorico', 'cargos.salarioBaseCentavos']),
    escreve: (quem, mudanca) =>
      Object.hasOwn(quemGravaConfig, mudanca.id) ? quemGravaConfig[mudanca.id]!(quem, mudanca) : ehAdmin(quem),
  },
  aparelhos: {
    // O registro é do aparelho, seja quem for que entre nele: o bloqueio vale para a próxima pessoa também.
    le: quem => quem.role !== null || quem.isSuperAdmin,
    linhas: (quem, porId) => (porId ? [] : leituraDe('aparelhos').linhas(quem)),
    // A central mostra quem usa cada aparelho: ninguém põe ali outra pessoa.
    escreve: (quem, { antes, depois }) =>
      daCentralDeAparelhos(quem) ||
      (quem.role !== null &&
        depois?.usuarioUid === quem.uid &&
        (depois.bloqueado ?? false) === (antes?.bloqueado ?? false)),
  },
  dispositivos: {
    ...leituraDe('dispositivos'),
    escreve: (quem, mudanca) => daCentralDeAparelhos(quem) && atorPodeMudar(quem, mudanca),
  },
}
