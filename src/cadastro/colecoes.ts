/*
 * Ties collection and document names to their record types by merging into the interfaces of the
 * shared module. It holds types only and does nothing at run time; code typed by those interfaces
 * sees these keys too.
 */
import type { DocumentoDoCliente } from './clientes/enviarDocumentoDoCliente'
import type { RegistroGuardado } from './ficha/registroDoHistorico'
import type { DocumentoDaPessoa } from './papeis/situacaoDosPapeis'
import type { ParametrosDoDp } from './parametros'
import type { Cliente, ContatosDoCliente, Empresa, Funcionario } from './tipos'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    clientes: Cliente
    clientes_documentos: DocumentoDoCliente
    contatos_dos_clientes: ContatosDoCliente
    empresas: Empresa
    funcionarios: Funcionario
    funcionarios_documentos: DocumentoDaPessoa
    funcionarios_historico: RegistroGuardado
    funcionarios_quadro: Funcionario
  }
  interface Documentos {
    dp: Partial<ParametrosDoDp>
  }
}
