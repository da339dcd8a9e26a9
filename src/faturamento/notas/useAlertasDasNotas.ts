import { useMemo } from 'react'
import { somarMeses } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { empresaDaFatura } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useEmpresa } from '@/sessao/empresa'
import { useFaturasDaJanela } from '../fatura/useFaturasDaJanela'
import { alertasDasNotas } from './alertasDasNotas'
import { useNotasRecentes } from './useNotasRecentes'

const MESES_VIGIADOS = 3

/** Uma nota nunca nasce antes da fatura: as criadas no período bastam para saber que fatura dele está sem nota. */
export function useAlertasDasNotas() {
  const [agoraIso, { pertenceEmpresa }] = [new Date(useAgora(60_000)).toISOString(), useEmpresa()]
  const hoje = diaNoFuso(agoraIso)
  const desde = somarMeses(hoje, -MESES_VIGIADOS)
  const notas = useNotasRecentes(desde)
  const empresas = useCollection('empresas')
  const contratos = useCollection('contratos')
  const janela = useFaturasDaJanela(desde.slice(0, 7))
  const { carregando, erro } = estadoDasLeituras(notas, empresas, contratos, janela)
  return useMemo(() => {
    const porId = mapaPorId(contratos.data)
    const faturas = janela.faturas
      .map(fatura => (fatura.empresaId ? fatura : { ...fatura, empresaId: empresaDaFatura(fatura, porId) }))
      .filter(({ empresaId }) => pertenceEmpresa(empresaId))
    const fatos = {
      notas: notas.data.filter(({ empresaId }) => pertenceEmpresa(empresaId)),
      empresas: empresas.data.filter(({ id }) => pertenceEmpresa(id)),
      faturas,
      desde,
      agoraIso,
      hoje,
    }
    return { alertas: carregando || erro ? [] : alertasDasNotas(fatos), faturas, desde, carregando, erro }
  }, [
    notas.data,
    empresas.data,
    contratos.data,
    janela.faturas,
    pertenceEmpresa,
    carregando,
    erro,
    desde,
    agoraIso,
    hoje,
  ])
}
