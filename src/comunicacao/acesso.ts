import type { CampoHerdado, RegraDaColecao, TabelaDeAcesso } from '@nuvem/comum/acesso'
import type { RegrasDeArquivos } from '@nuvem/comum/arquivos'
import type { Filtro } from '@nuvem/comum/consulta'
import { ehCriacao } from '@nuvem/comum/mudanca'
import { administraAEmpresaToda } from '@/sessao/permissoes/alcance'
import { type Ator, cuidaDaPlataforma, leituraDe } from '@/sessao/permissoes/ator'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { herancasDosLimites, limitesDaPessoa } from '@/sessao/permissoes/limites'
import { DOCUMENTO_DO_ATENDIMENTO } from './atender/robo/atendimento'
import { ehNota } from './avaliar/notas'
import { areasDaPessoa } from './avisar/areasDaPessoa'
import { DOCUMENTO_DOS_CANAIS } from './avisar/canais'
import { DOCUMENTO_DA_CONEXAO, DOCUMENTO_DOS_ENVIOS } from './conversas/conexao'
import { escreveConversa } from './conversas/regrasDeGravacao'
import { abreTela, atende, conversasQueVe, etiquetaDaPessoa } from './conversas/visibilidade'
import { abreOEscritorio, ehAdmin, podeCriarGrupo, podeCuidar, tiposDeGrupo } from './escritorio/direitos'
import { anexosDoSuporte } from './suporte/pastaDosAnexos'

const soOServidor = () => false

const soDoAdmin = { le: ehAdmin, escreve: soOServidor }

const daConversa = (campo: string): CampoHerdado => ({ campo, de: 'wa_conversas', por: 'conversaId', valor: campo })

/** Só quem mexe na conexão lê o que houve com ela; sem uma lista dessas pessoas, os administradores. */
const DOS_GESTORES: CampoHerdado = { campo: 'veem', de: 'wa_qr_gestores', por: 'gestoresId', valor: 'veem' }
const comoGestor = (quem: Ator): Filtro[] => [
  ['veem', 'array-contains-any', [...(ehAdmin(quem) ? ['admin'] : []), etiquetaDaPessoa(quem.uid)]],
]
const dosGestores = (...indices: string[][]): RegraDaColecao<Ator> => ({
  le: podeCuidar,
  linhas: comoGestor,
  escreve: soOServidor,
  herda: [DOS_GESTORES],
  indices,
})

/** A equipe da plataforma atende todos; o Admin vê os da empresa dele, e cada um, os seus. */
const DO_SUPORTE: Pick<RegraDaColecao<Ator>, 'le' | 'linhas' | 'escreve'> = {
  le: quem => quem.isSuperAdmin || quem.role !== null,
  linhas(quem) {
    if (cuidaDaPlataforma(quem)) return []
    const daEmpresa: Filtro[] = [['orgId', '==', quem.orgId]]
    return ehAdmin(quem) ? daEmpresa : [...daEmpresa, ['autorUid', '==', quem.uid]]
  },
  escreve: soOServidor,
}

export const acesso: TabelaDeAcesso<Ator> = {
  wa_conversas: {
    le: atende,
    linhas: conversasQueVe,
    escreve: escreveConversa,
    indices: [
      ...[
        ['visivelPara[]', 'ultimaMsgEm'],
        ['visivelPara[]', 'naoLidas'],
        ['visivelPara[]', 'status', 'ultimaMsgEm'],
      ],
      ...[['ultimaMsgEm'], ['naoLidas'], ['status', 'ultimaMsgEm'], ['userId'], ['funcionarioId'], ['janelaClienteEm']],
    ],
  },
  wa_mensagens: {
    le: atende,
    linhas: conversasQueVe,
    escreve: soOServidor,
    herda: [daConversa('visivelPara'), daConversa('funcionarioId')],
    indices: [['conversaId', 'em'], ['wamid'], ['respondeA'], ['funcionarioId']],
  },
  wa_eventos: { le: soOServidor, escreve: soOServidor },
  wa_contatos: {
    le: quem => abreTela(quem, 'whatsapp') || abreOEscritorio(quem),
    escreve: soOServidor,
    indices: [['recebeMassa']],
  },
  wa_fila: {
    ...soDoAdmin,
    linhas: quem => limitesDaPessoa('wa_fila', quem),
    indices: [['criadoEm'], ['estado', 'criadoEm'], ['chave', 'estado'], ['refId']],
  },

  wa_qr_conversas: {
    le: abreOEscritorio,
    escreve: soOServidor,
    indices: [['ultimaMsgEm'], ['naoLidas'], ['funcionarioId']],
  },
  wa_qr_mensagens: {
    le: abreOEscritorio,
    escreve: soOServidor,
    herda: [{ campo: 'funcionarioId', de: 'wa_qr_conversas', por: 'conversaId', valor: 'funcionarioId' }],
    indices: [['conversaId', 'em'], ['funcionarioId']],
  },
  wa_qr_estado: { le: abreOEscritorio, escreve: soOServidor },
  wa_qr_ajustes: { le: soOServidor, escreve: soOServidor },
  wa_qr_grupos: {
    le: podeCriarGrupo,
    linhas: quem => [
      ...(ehAdmin(quem) ? [] : [['tipo', 'in', tiposDeGrupo(quem)] satisfies Filtro]),
      ...limitesDaPessoa('wa_qr_grupos', quem),
    ],
    herda: herancasDosLimites('wa_qr_grupos'),
    escreve: soOServidor,
    indices: [['criadoEm'], ['tipo', 'criadoEm'], ['modo'], ['jid']],
  },
  wa_qr_gestores: {
    le: podeCuidar,
    linhas: quem => (ehAdmin(quem) ? [] : comoGestor(quem)),
    escreve: soOServidor,
  },
  wa_qr_log: dosGestores(['em'], ['veem[]', 'em']),
  wa_qr_fila: dosGestores(
    ...[['estado', 'envio', 'criadoEm'], ['estado', 'criadoEm'], ['criadoEm'], ['grupoId']],
    ...[
      ['tipo', 'tomadoEm'],
      ['veem[]', 'estado', 'criadoEm'],
    ],
  ),

  emails_enviados: {
    le: quem => ehAdmin(quem) || areasDaPessoa(quem).length > 0,
    linhas: quem => [
      ...(ehAdmin(quem) ? [] : [['area', 'in', areasDaPessoa(quem)] satisfies Filtro]),
      ...limitesDaPessoa('emails_enviados', quem),
    ],
    escreve: soOServidor,
    indices: [['em'], ['area', 'em'], ['motivo']],
  },
  avisos_a_pessoas: {
    ...soDoAdmin,
    linhas: quem => limitesDaPessoa('avisos_a_pessoas', quem),
    herda: herancasDosLimites('avisos_a_pessoas'),
    indices: [['criadoEm'], ['funcionarioId']],
  },
  // Quem está nas listas daqui recebe os avisos de todas as empresas.
  config_privada: { le: ehAdmin, escreve: administraAEmpresaToda },

  '/pedidos_de_suporte': {
    ...DO_SUPORTE,
    indices: [
      ...[['situacao'], ['situacao', 'resolvidoEm'], ['orgId', 'situacao'], ['orgId', 'situacao', 'resolvidoEm']],
      ...[
        ['orgId', 'autorUid', 'situacao'],
        ['orgId', 'autorUid', 'naoLidoPeloCliente'],
      ],
    ],
  },
  '/suporte_mensagens': { ...DO_SUPORTE, indices: [['pedidoId', 'em']] },

  // Quem lê as mensagens de uma pessoa lê também o resumo delas.
  mensagens_conversas: {
    ...leituraDe('mensagens'),
    escreve: soOServidor,
    indices: [['ultimaEm'], ['porLer.central']],
  },

  feedbacks: {
    ...leituraDe('feedbacks'),
    escreve: (quem, mudanca) => ehCriacao(mudanca) && abreTela(quem, 'nps') && ehNota(mudanca.depois?.nota),
    indices: [['data']],
  },
}

export const config: RegrasDeConfig = {
  [DOCUMENTO_DA_CONEXAO]: { escreve: soOServidor },
  [DOCUMENTO_DOS_CANAIS]: { escreve: soOServidor },
  [DOCUMENTO_DOS_ENVIOS]: { escreve: administraAEmpresaToda },
  [DOCUMENTO_DO_ATENDIMENTO]: { escreve: administraAEmpresaToda },
}

export const arquivos: RegrasDeArquivos<Ator> = { '/suporte': anexosDoSuporte }
