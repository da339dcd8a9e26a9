import { agruparPor } from '@/data/empresa/agruparPor'
import type { Despesa } from '@/data/lancamentos/despesa'
import { normalizarTexto } from '@/data/texto/basico'
import { CATEGORIA_DOS_TRIBUTOS } from '../../plano/planoDeContas'
import type { LinhaPorExplicar } from './baixasDaLinha'
import type { TituloParaCombinar } from './combinacoes'
import { distanciaEmDias, JANELA_DE_DIAS } from './titulo'

/** "DAS" também está no meio de muitos nomes. */
const FALA_DE_TRIBUTOS = /\b(darf|dare|gps|tributos?|impostos?|simples nacional)\b|\bdas\b(?! *[a-z])/

/** De mais contas, já se acharia por acaso uma soma igual a outra coisa. */
const MAIS_TRIBUTOS = 10

function queSomam(quais: readonly TituloParaCombinar[], valorCentavos: number): TituloParaCombinar[] | null {
  if (!valorCentavos) return []
  for (const [i, um] of quais.entries()) {
    if (um.saldoCentavos > valorCentavos) continue
    const outros = queSomam(quais.slice(i + 1), valorCentavos - um.saldoCentavos)
    if (outros) return [um, ...outros]
  }
  return null
}

/** Uma guia paga muitas vezes vários tributos da mesma empresa, cada um com a sua conta: antes os que vencem no mesmo dia. */
export function procuradorDeTributos<T>(
  contas: readonly T[],
  despesaDe: (conta: T) => Despesa,
  ler: (conta: T) => TituloParaCombinar,
) {
  const tributos = contas.filter(conta => despesaDe(conta).categoriaId === CATEGORIA_DOS_TRIBUTOS)
  const porEmpresa = [...agruparPor(tributos, conta => despesaDe(conta).empresaId).values()].map(delas =>
    delas.map(ler),
  )
  return ({ data, valorCentavos, memo }: LinhaPorExplicar): TituloParaCombinar[] | null => {
    if (valorCentavos >= 0 || !porEmpresa.length || !FALA_DE_TRIBUTOS.test(normalizarTexto(memo))) return null
    const distancia = (um: TituloParaCombinar) => distanciaEmDias(um.data, data)
    for (const daEmpresa of porEmpresa) {
      const perto = daEmpresa
        .filter(um => um.saldoCentavos < -valorCentavos && distancia(um) <= JANELA_DE_DIAS)
        .sort((a, b) => distancia(a) - distancia(b))
      for (const juntos of [...agruparPor(perto, um => um.data).values(), perto]) {
        const achados = queSomam(juntos.slice(0, MAIS_TRIBUTOS), -valorCentavos)
        if (achados) return achados
      }
    }
    return null
  }
}
