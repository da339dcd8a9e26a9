import type { ValeDesde } from '@nuvem/comum/anteriores'
import { recusaDaTrava } from '@/data/contador/recusaDaTrava'
import { semIndefinidos } from '@/data/gravacao/dados'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import type { Empresa } from '../tipos'
import { esocialParaGravar, type FormularioDoEsocial } from './esocialDaEmpresa'
import { CAMPOS_QUE_SOMEM, empresaParaGravar, type FormularioDaEmpresa } from './formularioDaEmpresa'

/** Os que se guardam; um campo vazio que não some do cadastro deixa lá o que estava. */
export const camposEscritos = (registro: Omit<Empresa, 'id'>) => ({
  ...semIndefinidos(registro),
  ...Object.fromEntries(CAMPOS_QUE_SOMEM.map(campo => [campo, registro[campo]])),
})

/** `antes` é o formulário como foi aberto, ou como ficou no último salvamento. */
export async function salvarEmpresa(
  form: FormularioDaEmpresa,
  antes: FormularioDaEmpresa,
  guardada: Empresa | null,
  valeDesde?: ValeDesde,
): Promise<Empresa> {
  const registro = empresaParaGravar(form, guardada)
  try {
    if (!guardada) return { ...registro, id: await addItem('empresas', registro) }
    const { ativo, ...agora } = camposEscritos(registro)
    const mudar = (mudanca: object) =>
      gravarEdicao('empresas', guardada.id, empresaParaGravar(antes, guardada), mudanca)
    // A data é a dos impostos: quem se desativa hoje existiu até ontem, e os meses de antes ainda são dela.
    await Promise.all([mudar({ ...agora, valeDesde }), mudar({ ativo })])
    return { ...guardada, ...registro }
  } catch (cause) {
    const pedido = { colecao: 'empresas', antes: guardada, depois: registro, oQue: 'salvar a empresa' }
    throw new Error(recusaDaTrava(cause, pedido), { cause })
  }
}

export const salvarEsocialDaEmpresa = (
  form: FormularioDoEsocial,
  antes: FormularioDoEsocial,
  { id, esocial }: Pick<Empresa, 'id' | 'esocial'>,
  valeDesde?: ValeDesde,
): Promise<void> =>
  gravarEdicao('empresas', id, { esocial }, { esocial: esocialParaGravar(form, antes, esocial), valeDesde })
