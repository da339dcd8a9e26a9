import { noServidor } from '@nuvem/cliente/funcoes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { NOME_DA_CENTRAL_CONTABIL } from '@/sessao/permissoes/telas/contador'
import { guardarEscolhaDoContador } from '@/shell/inicio/suporte'

export const minhaSituacao =
  noServidor<typeof import('./servidor/contabilMinhaSituacao.funcao')>('contabilMinhaSituacao')
export const configurarDoisFatores =
  noServidor<typeof import('./servidor/contabil2faConfigurar.funcao')>('contabil2faConfigurar')
export const conferirOCodigo = noServidor<typeof import('./servidor/contabil2faConferir.funcao')>('contabil2faConferir')

export async function registrarAcessoDoContador(dados: { orgId: string; tipo?: 'negado'; rota?: string }) {
  // A entrada se registra antes de a página passar para o cliente.
  const registrar = noServidor<typeof import('./servidor/contabilRegistrarAcesso.funcao')>('contabilRegistrarAcesso', {
    ambiente: dados.orgId,
  })
  for (const tentativa of [1, 2]) {
    try {
      await registrar(dados)
      return true
    } catch (erro) {
      console.warn(
        `[${NOME_DA_CENTRAL_CONTABIL}] registro de acesso (tentativa ${tentativa}):`,
        mensagemDeErro(erro, 'registrar o acesso'),
      )
    }
  }
  return false
}

/** Numa página nova: nada do cliente anterior fica na memória. Sem cliente, abre a lista. */
export function abrirCliente(orgId: string | null): void {
  guardarEscolhaDoContador(orgId)
  // A tela recusada ficou no histórico, e seria registrada de novo, no outro cliente.
  history.replaceState(null, '')
  location.assign('/contador')
}
