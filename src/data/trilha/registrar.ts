import { gravarDocumento } from '../../../nuvem/cliente/banco'
import { lerAtorAtual } from '../../shell/inicio/atual'
import { novoDocumento } from '../leituras/referencias'
import type { AcaoDaTrilha, RegistroDeAuditoria } from './mudanca'
import {
  type AcaoManual,
  type AutorDaTrilha,
  montarRegistroDeAuditoria,
  type OpcoesDoRegistro,
  registroManualDeAuditoria,
} from './registro'

/** Quem está usando a página, como a trilha o escreve; nulo enquanto não se sabe. */
export function autorDaTrilha(): AutorDaTrilha | null {
  const ator = lerAtorAtual()
  return ator && { uid: ator.uid, nome: ator.nome, email: ator.email, role: ator.role }
}

/** A equipe da plataforma não tem perfil no ambiente de um cliente: quem age ali sem perfil está dando suporte. */
const opcoesDeAgora = (): OpcoesDoRegistro => {
  const ator = lerAtorAtual()
  return { modoSuporte: !!ator?.isSuperAdmin && !ator.perfil }
}

async function guardar(registro: RegistroDeAuditoria | null): Promise<void> {
  if (registro) await gravarDocumento(novoDocumento('logs'), { ...registro })
}

/** A trilha nunca faz falhar a gravação que a causou. */
function semAtrapalhar(fazer: () => Promise<void>): void {
  void fazer().catch(erro => console.warn('[trilha] entrada não gravada', erro))
}

export function registrarNaTrilha(
  acao: AcaoDaTrilha,
  colecao: string,
  docId: string,
  antes: object | null,
  depois: object | null,
): void {
  semAtrapalhar(async () =>
    guardar(montarRegistroDeAuditoria(acao, colecao, docId, antes, depois, autorDaTrilha(), opcoesDeAgora())),
  )
}

export function registrarAcaoNaTrilha(acaoManual: AcaoManual): void {
  semAtrapalhar(async () => guardar(registroManualDeAuditoria(acaoManual, autorDaTrilha(), opcoesDeAgora())))
}
