/*
 * Gathers what this application gives to the generic server: access rules, modules, guards, data
 * repairs and the choice of who acts. `abrirServidor` hands that one `salas` object to
 * `abrirServidorCom` together with the caller's request. The entries are tables and functions that
 * the server library calls when it needs them, so their order in time is decided there and not
 * here.
 */
import type { ModulosDasSalas } from '@nuvem/servidor/funcoes/registro'
import type { Salas } from '@nuvem/servidor/salas'
import { abrirServidorCom, type PedidoDeAbertura, type Servidor } from '@nuvem/servidor/servidor'
import { levarAcompanhamentosDeCancelados } from '@/afastamentos/inss/servidor/acompanhamentoQueSegue'
import { contadorQueAge, ehContaDeContador } from '@/contador/entrar/servidor/admissao'
import { guardaDaTrava } from '@/contador/trava/servidor/guardaDaTrava'
import { classificarCaminho } from '@/data/arquivos/categorias'
import { trilhaDaPagina } from '@/data/servidor/trilha'
import { lembrarTransferencias } from '@/escalas/postos/servidor/passadoPeloLivro'
import type { Ator as AtorDaSessao } from '@/sessao/permissoes/ator'
import { quemAge } from '@/sessao/servidor/quemAge'
import { destinoSeguro } from '@/shell/entrada/confirmarEmail'
import { guardarNomesDasEmpresas } from '@/shell/identidade/servidor/nomeDaEmpresa'
import { levarOEmailAoPerfil } from '@/shell/servidor/emailNoPerfil'
import { regrasDeArquivos, tabelaDeAcesso } from './acesso'
import { trabalhos } from './trabalhos'

/**
 * Merges the session's fields into the library's own `Ator`, so code typed against the library can
 * read them without a cast. The import is renamed because an interface can't extend another of the
 * same name in this scope. It exists only for the type checker.
 */
declare module '@nuvem/servidor/salas' {
  interface Ator extends AtorDaSessao {}
}

// Carregados na primeira chamada: abrir o servidor não custa o que todas as salas juntas custam.
const modulos = {
  funcoes: import.meta.glob('./*/**/*.funcao.ts'),
  rotas: import.meta.glob('./*/**/*.rota.ts'),
  rotinas: import.meta.glob('./*/**/*.rotina.ts'),
  gatilhos: import.meta.glob('./*/**/*.gatilho.ts'),
  trabalhos,
} as ModulosDasSalas

export const salas: Salas = {
  acesso: tabelaDeAcesso,
  arquivos: regrasDeArquivos,
  modulos,
  guardas: [guardaDaTrava],
  juntar: trilhaDaPagina,
  acertos: {
    transferencias: lembrarTransferencias,
    nomesDasEmpresas: guardarNomesDasEmpresas,
    acompanhamentosDoInss: levarAcompanhamentosDeCancelados,
  },
  acertosAosPoucos: {
    // The import sits inside the function, so the module is loaded at the first run and not when
    // the server opens. `banco` and `sinal` are passed on as they came.
    extrasDeQuemNaoVem: async (banco, sinal) =>
      (await import('@/escalas/extras/servidor/acertarExtra')).acertarExtrasDeQuemNaoVem(banco, sinal),
    equipesDosTermos: async (banco, sinal) =>
      (await import('@/eventos/termo/servidor/guardarEquipesAssinadas')).guardarEquipesAssinadas(banco, sinal),
  },
  // Chosen again on each call from the account's marks; the remaining arguments pass through
  // untouched. `visita` uses the same `ehContaDeContador`, so a change to that test moves both.
  quemAge: (conta, ...onde) => (ehContaDeContador(conta.marcas) ? contadorQueAge : quemAge)(conta, ...onde),
  visita: ehContaDeContador,
  classificarArquivo: classificarCaminho,
  destinoSeguro,
  aoMudarDeEmail: levarOEmailAoPerfil,
}

export const abrirServidor = (pedido: PedidoDeAbertura): Promise<Servidor> => abrirServidorCom(salas, pedido)
