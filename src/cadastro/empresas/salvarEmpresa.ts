import { recusaDaTrava } from '@/contador/recusaDaTrava'
import { semIndefinidos } from '@/data/gravacao/dados'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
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

const camposEscritos = (registro: Omit<Empresa, 'id'>): object => ({
  ...semIndefinidos(registro),
  ...Object.fromEntries(CAMPOS_QUE_SOMEM.map(campo => [campo, registro[campo]])),
})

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
    await gravarEdicao('empresas', guardada.id, empresaParaGravar(antes, guardada), camposEscritos(registro))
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
    await gravarEdicao('empresas', id, { esocial }, { esocial: esocialParaGravar(form, antes, esocial) })
    return null
  } catch (erro) {
    return { mensagem: `Não foi possível salvar: ${erro instanceof Error ? erro.message : String(erro)}` }
  }
}
