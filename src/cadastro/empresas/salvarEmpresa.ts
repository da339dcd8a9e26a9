import { apagarCampo } from '@nuvem/cliente/banco'
import { recusaDaTrava } from '@/contador/recusaDaTrava'
import { soOQueMudou } from '@/data/gravacao/dados'
import { addItem, updateItem } from '@/data/gravacao/itens'
import type { Empresa } from '../tipos'
import { conferirEsocialDaEmpresa, esocialParaGravar, type FormularioDoEsocial } from './esocialDaEmpresa'
import {
  CAMPOS_QUE_SOMEM,
  conferirEmpresa,
  empresaParaGravar,
  type FormularioDaEmpresa,
  type RecusaDoFormulario,
} from './formularioDaEmpresa'

export type EmpresaSalva = { ok: true; empresa: Empresa } | ({ ok: false } & RecusaDoFormulario)

/** `antes` é o formulário como foi aberto, ou como ficou no último salvamento. */
export async function salvarEmpresa(
  form: FormularioDaEmpresa,
  antes: FormularioDaEmpresa,
  guardada: Empresa | null,
  empresas: readonly Empresa[],
): Promise<EmpresaSalva> {
  const recusa = conferirEmpresa(form, empresas, guardada?.id ?? null)
  if (recusa) return { ok: false, ...recusa }
  const registro = empresaParaGravar(form, guardada)
  try {
    if (!guardada) return { ok: true, empresa: { ...registro, id: await addItem('empresas', registro) } }
    const mudancas = soOQueMudou(registro, empresaParaGravar(antes, guardada))
    const apagados = CAMPOS_QUE_SOMEM.filter(campo => campo in mudancas && mudancas[campo] === undefined)
    const marcas = Object.fromEntries(apagados.map(campo => [campo, apagarCampo()]))
    await updateItem('empresas', guardada.id, { ...mudancas, ...marcas })
    return { ok: true, empresa: { ...guardada, ...registro } }
  } catch (erro) {
    const pedido = { colecao: 'empresas', antes: guardada, depois: registro, oQue: 'salvar a empresa' }
    return { ok: false, mensagem: recusaDaTrava(erro, pedido) }
  }
}

/** Devolve o que impediu, ou null quando gravou. */
export async function salvarEsocialDaEmpresa(
  form: FormularioDoEsocial,
  antes: FormularioDoEsocial,
  { id, esocial }: Pick<Empresa, 'id' | 'esocial'>,
): Promise<RecusaDoFormulario | null> {
  const recusa = conferirEsocialDaEmpresa(form)
  if (recusa) return recusa
  try {
    await updateItem('empresas', id, { esocial: esocialParaGravar(form, antes, esocial) })
    return null
  } catch (erro) {
    return { mensagem: `Não foi possível salvar: ${erro instanceof Error ? erro.message : String(erro)}` }
  }
}
