/**
 * As rotas HTTP que a página usa. Todas as de `RotasJson` são POST com corpo e resposta em JSON; um erro vem como
 * `ErroEmTransito`, com o status HTTP correspondente. Onde a conta importa, segue "Authorization: Bearer <token>".
 */
export interface RotasJson {
  /** `sinais`: os que este aparelho recebeu ao entrar das outras vezes, seja de que conta forem. */
  '/api/contas/entrar': {
    pede: { email: string; senha: string; sinais?: string[] }
    responde: SessaoAberta & SinaisDoAparelho
  }
  '/api/contas/anonima': { pede: object; responde: SessaoAberta }
  /** A mesma `renovacao` continua valendo: uma resposta perdida no caminho não expulsa ninguém. */
  '/api/contas/renovar': { pede: { renovacao: string }; responde: SessaoAberta }
  '/api/contas/sair': { pede: { renovacao: string }; responde: object }
  /** Confere a senha de quem já entrou; o token novo prova que acabou de provar quem é. */
  '/api/contas/reautenticar': { pede: { senha: string }; responde: SessaoAberta }
  /** Pede reautenticação recente ("auth/requires-recent-login"); as outras sessões da conta acabam. */
  '/api/contas/trocar-senha': { pede: { senha: string }; responde: SessaoAberta & SinaisDoAparelho }
  '/api/contas/enviar-codigo': { pede: { voltarPara: string }; responde: object }
  '/api/contas/confirmar-codigo': { pede: { codigo: string }; responde: { email: string } }
  '/api/arquivos/metadados': { pede: { caminho: string }; responde: MetadadosDoArquivo }
  /** `url` começa em "/": é deste mesmo servidor. Vale enquanto o arquivo existir, para ficar guardada nos registros. */
  '/api/arquivos/endereco': { pede: { caminho: string }; responde: { url: string } }
  '/api/arquivos/apagar': { pede: { caminho: string }; responde: object }
  /** Tudo o que está sob o prefixo ("orgs/x/crachas"), em qualquer profundidade. */
  '/api/arquivos/listar': { pede: { prefixo: string }; responde: { arquivos: MetadadosDoArquivo[] } }
}

/** Um telefone partilhado guarda os de muita gente; o que passa disto é de quem não volta há muito. */
export const SINAIS_GUARDADOS = 100

/** Com eles, as senhas que um estranho erra não fecham a porta a este aparelho; valem enquanto a senha for a mesma. */
export interface SinaisDoAparelho {
  sinais: string[]
}

export interface ContaDaNuvem {
  uid: string
  email: string | null
  emailVerificado: boolean
  isAnonymous: boolean
}

export interface SessaoAberta {
  conta: ContaDaNuvem
  /** JWT de uma hora; as permissões ("claims") vão dentro dele. */
  token: string
  /** Segredo da sessão: serve só para pedir outro token. */
  renovacao: string
}

export interface MetadadosDoArquivo {
  caminho: string
  tamanho: number
  tipo: string
  /** Milissegundos. */
  criadoEm: number
}

/**
 * PUT envia os bytes (o tipo em Content-Type) e responde `MetadadosDoArquivo`; GET devolve os bytes a quem traz o token
 * ou o endereço assinado de "/api/arquivos/endereco", que é esta mesma rota com a assinatura em "?".
 */
export const rotaDoArquivo = (caminho: string): string => `/api/arquivos/o/${encodeURIComponent(caminho)}`

/**
 * POST `{ data }` → `{ data }`. Nos dois sentidos os instantes viajam na forma `{ $i }`. Com `{ data, ambiente }`, a
 * equipe da plataforma age no ambiente que está atendendo.
 */
export const rotaDaFuncao = (nome: string): string => `/api/funcoes/${encodeURIComponent(nome)}`

/** O que prova, antes de um pedido grande, quem o manda sem ter conta: o token do link, quase sempre. */
export const CABECALHO_DO_PASSE = 'x-passe'

/** O número de uma chamada. Quem não ouviu a resposta repete-a com o mesmo, e o que já se fez não se faz outra vez. */
export const CABECALHO_DO_NUMERO = 'x-numero'

export const ROTA_DO_CANAL = '/canal'
