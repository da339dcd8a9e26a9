import type { CanalDoCodigo, CanalDoLink, LembreteAutomatico, PapelDoSignatario, TipoDeCampo } from '../tipos'

const UM_MEGA = 1_048_576

export const PRAZO_EM_DIAS = { minimo: 1, maximo: 180, padrao: 15 }
export const DIAS_ENTRE_LEMBRETES = { maximo: 30, padrao: 3 }
export const LEMBRETE_PADRAO: Readonly<LembreteAutomatico> = { vezesPorDia: 1, porDias: 3 }
export const MAXIMO_DE_VEZES_POR_DIA = 3
/** A última hora já não manda: às 20h em ponto ninguém é incomodado. */
export const HORAS_DO_LEMBRETE = { de: 8, ate: 20 }

export const tamanhoMaximoPorArquivo = 10 * UM_MEGA
export const maximoDeArquivosPorEnvio = 10
/**
 * Para os juntar e assinar. Os dez, no maior tamanho, ocupam quase 1 GB, e com muitos links 2 GB; o teto é bem maior, porque um
 * documento que todos assinaram tem de sair.
 */
export const TETO_DE_UM_ENVIO = { memoriaMb: 4_096, prazoMs: 15 * 60_000 }
export const maximoDeSignatarios = 20
export const MAXIMO_DE_CAMPOS = 200
export const MAXIMO_DE_ETIQUETAS = 8
export const MAXIMO_DO_TITULO = 200
export const MAXIMO_DO_NOME = 120
export const MAXIMO_DO_CARGO = 60
export const MAXIMO_DO_ANEXO_PEDIDO = 200
export const tamanhoMaximoDaMensagem = 1_000
export const MOTIVO = { minimo: 5, maximo: 500 }

/** Os motivos entre os quais escolhe quem recusa, com o "Outro". */
export const maximoDeMotivos = 10
export const tamanhoMaximoDoMotivo = 80
export const tamanhoMaximoDaAssinaturaDoEmail = 500

/** O que uma pessoa assinou fora daqui e devolve. */
export const TAMANHO_MAXIMO_DO_ARQUIVO_ASSINADO = 12 * UM_MEGA

/** O cabeçalho com a sessão de quem assina, em todo pedido de arquivo. */
export const CABECALHO_DA_SESSAO = 'X-Sessao'

export const MENSAGEM_DE_LINK_INDISPONIVEL =
  'Este link não está mais disponível. Se você esperava assinar um documento, peça um link novo a quem enviou.'

export const CANAIS_DO_CODIGO: readonly CanalDoCodigo[] = ['email', 'whatsapp', 'sms']

export const ROTULOS_DOS_CANAIS: Readonly<Record<CanalDoCodigo | CanalDoLink, string>> = {
  email: 'E-mail',
  whatsapp: 'WhatsApp',
  sms: 'SMS',
  link: 'Copiar link',
  painel: 'Minhas assinaturas',
}

export const ROTULOS_DOS_PAPEIS: Readonly<Record<PapelDoSignatario, string>> = {
  assinar: 'Assina',
  aprovar: 'Aprova',
  observador: 'Só recebe a cópia',
}

export const ROTULOS_DOS_CAMPOS: Readonly<Record<TipoDeCampo, string>> = {
  assinatura: 'Assinatura',
  visto: 'Visto',
  nome: 'Nome',
  data: 'Data',
  cpf: 'CPF',
  texto: 'Texto',
}
