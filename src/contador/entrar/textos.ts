/*
 * Holds the Portuguese texts of the accountant's area: the shell around its screens and the
 * two-factor steps. Several sentences state rules that code elsewhere enforces, so both must
 * change together.
 */
import { NOME_DA_CENTRAL_CONTABIL } from '@/sessao/permissoes/telas/contador'

export const casca = {
  titulo: NOME_DA_CENTRAL_CONTABIL,
  sair: 'Sair',
  carregando: 'Carregando…',
  acessoNegado: 'Aquela tela é do escritório do cliente, e o contador não a abre.',
  acessoNegadoRegistrado: 'A tentativa ficou registrada.',
  semVinculo:
    'Nenhum cliente dá acesso a esta conta agora. Peça um convite ao administrador do cliente, ou que ele renove o seu acesso.',
  escolhaCliente: 'Escolha o cliente',
  escolhaClienteAjuda: 'Você trabalha em um cliente de cada vez, e cada entrada fica registrada nele.',
  // Heads the steps below, which are in the order to follow: two for the client's administrator,
  // the last for the accountant who reads them.
  semConfiguracaoTitulo: (cliente: string) => `${cliente} ainda não preparou a Central`,
  semConfiguracaoPassos: [
    `O administrador do cliente abre Administração → ${NOME_DA_CENTRAL_CONTABIL}.`,
    'Ele confere a lista dos campos e digita ATIVAR.',
    'Você volta aqui e tenta de novo.',
  ],
  tentarDeNovo: 'Tentar de novo',
  trocarCliente: 'Trocar de cliente',
}

/**
 * The six digits match the format conferirCodigo accepts. segredoNovo holds because each setup
 * call overwrites the stored secret, and perdeuAparelho because a confirmed authenticator can't be
 * replaced from the accountant's own setup.
 */
export const doisFatores = {
  tituloConfigurar: 'Ligue os dois fatores',
  explicacao:
    'Além da senha, você entra com um código de seis dígitos que um aplicativo autenticador mostra no seu celular.',
  gerar: 'Gerar o código QR',
  passo1: '1. No aplicativo autenticador, adicione uma conta e leia este código.',
  chave: 'Ou digite a chave',
  abrirNoAplicativo: 'Abrir no aplicativo deste aparelho',
  segredoNovo: 'Se você já tinha lido um código daqui, apague aquela conta do aplicativo: só esta chave vale.',
  passo2: '2. Digite o código que o aplicativo mostra.',
  tituloCodigo: 'Digite o código do celular',
  codigoAjuda: `Abra o aplicativo autenticador e veja o código da ${NOME_DA_CENTRAL_CONTABIL}.`,
  perdeuAparelho:
    'Perdeu o celular? Avise o administrador do cliente: é ele quem pede ao suporte que zere os seus dois fatores.',
  rotuloCodigo: 'Código de seis dígitos',
  confirmar: 'Confirmar',
  codigoJaUsado: 'Código já usado.',
  esperarProximo: 'Esperar o próximo código',
  // With 21 it reads "O próximo código aparece em 21 s."; the number goes in as given, so it must
  // come already rounded.
  esperandoProximo: (segundos: number) => `O próximo código aparece em ${segundos} s.`,
  proximoPronto: 'O aplicativo já mostra um código novo: digite-o.',
}
