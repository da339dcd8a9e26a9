/** Quem muda o texto muda a versão: ela fica guardada com cada aceite. */
export const VERSAO_DO_TERMO = '1'

export const TERMO_DO_CONTADOR = [
  'Sou profissional da contabilidade e uso este acesso só para atender as empresas deste convite.',
  'Guardo sigilo do que vejo aqui e trato os dados pessoais conforme a Lei Geral de Proteção de Dados.',
  'A senha e o código do celular são só meus: não os empresto a ninguém, nem no escritório.',
  'Sei que as minhas entradas e os meus atos ficam registrados, e que o cliente pode encerrar o acesso a qualquer momento.',
]
