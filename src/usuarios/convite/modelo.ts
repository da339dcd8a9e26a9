/**
 * Holds the default invitation text and the names, with help text, of the variables and blocks a
 * template can use. `montarConvite` takes the default when no custom template is given, and
 * `semInstalarOApp` trades its install steps for a browser link. Names such as `senha` occur as
 * both variable and block, so one value fills a line and also decides whether a block shows.
 */
export interface PecaDoConvite {
  nome: string
  ajuda: string
}

/**
 * `variaveisDesconhecidas` trusts this list: a variable given a value in `valoresDoConvite` but
 * not listed here would be filled and still reported as unknown.
 */
export const variaveisDoConvite: readonly PecaDoConvite[] = [
  { nome: 'nome', ajuda: 'Nome completo da pessoa' },
  { nome: 'primeiro_nome', ajuda: 'Só o primeiro nome (mais informal)' },
  { nome: 'codigo_empresa', ajuda: 'Código que identifica a empresa no login' },
  { nome: 'usuario', ajuda: 'Login da pessoa (some se ela entra só por e-mail)' },
  { nome: 'email', ajuda: 'E-mail de acesso (some se ela entra só por usuário)' },
  { nome: 'senha', ajuda: 'Senha provisória (some se o convite for sem senha)' },
  { nome: 'link_sistema', ajuda: 'Link do sistema no computador, já com a empresa' },
  { nome: 'link_app', ajuda: 'Link do app de campo no navegador do celular' },
  { nome: 'link_apk', ajuda: 'Link para baixar o aplicativo (APK) de campo' },
]

/**
 * A block name needs a value in `valoresDoConvite`; without one the block counts as closed and its
 * content disappears.
 */
export const blocosDoConvite: readonly PecaDoConvite[] = [
  { nome: 'campo', ajuda: 'Só aparece para quem usa o app de campo' },
  { nome: 'senha', ajuda: 'Só aparece quando o convite leva senha' },
  { nome: 'usuario', ajuda: 'Só aparece quando a conta tem login de usuário' },
  { nome: 'email', ajuda: 'Só aparece quando a conta tem e-mail' },
]

// \uFE0F pede o desenho colorido do símbolo; escrito assim, nenhum editor o perde ao salvar.
const INSTALAR_O_APP = `   1\uFE0F\u20E3 Baixe o app: {link_apk}
   2\uFE0F\u20E3 Abra e informe o código da empresa: *{codigo_empresa}*
   (ou use no navegador, já preenchido: {link_app})`

/** Onde não há aplicativo para baixar, o passo 2 não teria o 1. */
export const semInstalarOApp = (modelo: string): string => modelo.replace(INSTALAR_O_APP, '   {link_app}')

/**
 * Embeds the very constant that `semInstalarOApp` searches for. A custom template gets that swap
 * only if it keeps those three lines character for character.
 */
export const conviteModeloPadrao = `🛡\uFE0F *Bem-vindo(a) ao sistema!*

Olá, {primeiro_nome}! Sua conta de acesso já está pronta e ativa. ✅

*Como entrar:*
💻 Pelo computador: {link_sistema}
{#campo}
📱 Pelo celular (App de Campo):
${INSTALAR_O_APP}
{/campo}

*Seus dados de acesso:*
🏢 Código da empresa: *{codigo_empresa}*
👤 Usuário: *{usuario}*
✉\uFE0F E-mail: *{email}*
🔑 Senha provisória: *{senha}*
{#senha}

🔒 *Importante:* essa senha é provisória — no primeiro acesso, troque no menu → "Trocar senha".
{/senha}

Qualquer dúvida, é só responder por aqui. 👍`
