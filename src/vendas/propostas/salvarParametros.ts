/*
 * Turns the stored pricing parameters into a form and writes back just the fields that differ from
 * the form as it was opened. The caller keeps the result of abrirParametros as aoAbrir, edits a
 * copy, and hands both to the save, which compares them and sends the old values along with the
 * new.
 */
import { gravarParametros } from '@/cadastro/parametros'
import { recusaDaTrava } from '@/data/contador/recusaDaTrava'
import type { Insumo, ParametrosDoPreco } from '@/folha/parametros/formacaoDoPreco'
import { alteracoesComSeguirLei } from '@/folha/parametros/seguirLei'
import { comIds } from '../precos/comIds'
import { PRECIFICACAO_PADRAO } from '../precos/parametros'

type Guardados = Partial<ParametrosDoPreco> | undefined

export type FormularioDosParametros = Omit<ParametrosDoPreco, 'insumos'> & { insumos: (Insumo & { id: string })[] }

export const abrirParametros = (guardados: Guardados): FormularioDosParametros => {
  // Stored values win over the defaults, even a key stored as undefined.
  const completos = { ...PRECIFICACAO_PADRAO, ...guardados }
  return { ...completos, insumos: comIds(completos.insumos) }
}

/** Um campo que segue a lei larga o valor que a empresa tinha escrito; escrito de novo, deixa de a seguir. */
export function seguirALei(
  { seguirLei }: Pick<ParametrosDoPreco, 'seguirLei'>,
  campo: keyof ParametrosDoPreco,
  segue: boolean,
): Partial<FormularioDosParametros> {
  // The field leaves the map first, so with segue false no flag remains, not even a false one.
  const { [campo]: _, ...outros } = seguirLei ?? {}
  return segue ? { [campo]: undefined, seguirLei: { ...outros, [campo]: true } } : { seguirLei: outros }
}

interface Pedido {
  guardados: Guardados
  carregado: boolean
  aoAbrir: FormularioDosParametros
  form: FormularioDosParametros
}

/** Só os campos que mudaram: os outros, e o resto do documento, ficam como um colega os deixou. */
export async function salvarParametrosComerciais({ guardados, carregado, aoAbrir, form }: Pedido): Promise<string> {
  if (!carregado) throw new Error('Os parâmetros ainda estão carregando — nada foi gravado.')
  const comercial = alteracoesComSeguirLei({ ...aoAbrir }, { ...form }) as Partial<ParametrosDoPreco>
  if (!Object.keys(comercial).length) return 'Nada mudou — nenhum parâmetro foi gravado.'
  const campos = Object.keys(comercial) as (keyof ParametrosDoPreco)[]
  // The old values cover the changed fields alone, taken from the form as opened, not from
  // guardados.
  const deAntes = Object.fromEntries(campos.map(campo => [campo, aoAbrir[campo]]))
  try {
    // The current document passes through abrirParametros too, so it is compared in the form's
    // shape, with defaults and insumo ids.
    await gravarParametros({ comercial }, { comercial: deAntes }, agora => ({
      ...agora,
      comercial: abrirParametros(agora.comercial),
    }))
  } catch (erro) {
    const gravacao = {
      colecao: 'config',
      doc: 'dp',
      antes: { comercial: guardados ?? {} },
      depois: { comercial: { ...guardados, ...comercial } },
      oQue: 'salvar os parâmetros',
    }
    throw new Error(recusaDaTrava(erro, gravacao), { cause: erro })
  }
  return 'Parâmetros salvos — valem para todas as propostas novas deste ambiente.'
}
