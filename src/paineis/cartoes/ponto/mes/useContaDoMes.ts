import { useEffect, useMemo, useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { ajustesNaData } from '@/cadastro/parametros/ajustesNaData'
import type { Funcionario } from '@/cadastro/tipos'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { contratosPorCliente } from '@/escalas/jornada/horarioDoPosto'
import { useRegistrosDoMes } from '../../../quadro/chao/registrosDoMes'
import { usePainel } from '../../../quadro/chao/usePainel'
import { contadorPorPessoa } from './contaPorPessoa'
import type { DadosDoMes } from './contasDoMes'

const MS_POR_HORA = 3_600_000

/** O que os cartões do mês leem; `dados` são nulos até chegar tudo: meia leitura viraria falta. */
export function useDadosDoMes() {
  const { hoje, agora, escalas, postos, contratos, leitura } = usePainel()
  const { registros, erro: erroAoLer } = useRegistrosDoMes()
  const { config: guardados, carregadoDoBanco, erro } = useParametrosDP()
  const config = useMemo(() => ajustesNaData(guardados, hoje), [guardados, hoje])
  const hora = Math.floor(agora / MS_POR_HORA) * MS_POR_HORA
  const doQuadro = useMemo(
    () =>
      postos && {
        escalas: porPessoa(escalas),
        postos: mapaPorId(postos),
        contratosDoCliente: contratosPorCliente(contratos),
        calendarios: calendariosDosPostos(postos, config),
      },
    [escalas, postos, contratos, config],
  )
  const dados = useMemo<DadosDoMes | null>(
    () =>
      doQuadro && registros && carregadoDoBanco
        ? { ...doQuadro, mes: hoje.slice(0, 7), hoje, agora: hora, config, ponto: registros }
        : null,
    [doQuadro, registros, carregadoDoBanco, config, hoje, hora],
  )
  return { dados, estado: estadoDasLeituras(leitura, { carregando: !dados, erro: erroAoLer ?? erro }) }
}

/** Ao vivo. As contas de antes ficam à vista até as novas acabarem, se forem da mesma empresa e do mesmo mês. */
export function useContaDoMes<D extends DadosDoMes, R>(
  pessoas: readonly Funcionario[] | null,
  dados: D | null,
  contarCom: (dados: D) => (pessoa: Funcionario) => R,
) {
  const { empresaDoRecorte } = usePainel()
  const recorte = `${dados?.mes} ${empresaDoRecorte}`
  const [contar] = useState(contadorPorPessoa<Funcionario, R>)
  const [pronta, setPronta] = useState<{ recorte: string; contas: R[] } | null>(null)
  const [falha, setFalha] = useState<Error | null>(null)

  useEffect(() => {
    if (!dados || !pessoas) return
    const controle = new AbortController()
    const { ponto, escalas, ...deTodas } = dados
    const registros = [ponto.pontos, ponto.ocorrencias, ponto.ajustes, ponto.ferias, escalas]
    contar(
      { pessoas, registros, deTodas: Object.values(deTodas), contar: contarCom(dados) },
      { sinal: controle.signal },
    ).then(
      contas => {
        if (controle.signal.aborted) return
        setPronta({ recorte, contas })
        setFalha(null)
      },
      erro => controle.signal.aborted || setFalha(erro),
    )
    return () => controle.abort()
  }, [pessoas, dados, contarCom, contar, recorte])

  const contas = pronta?.recorte === recorte ? pronta.contas : null
  return { contas, carregando: !contas, erro: falha }
}
