import { useMemo } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useBatidasDeHoje } from '../../quadro/chao/useBatidasDeHoje'
import { leituraDosCadastros, usePainel } from '../../quadro/chao/usePainel'

/** As batidas de hoje da gente da empresa do painel, com o lugar e o modo de cada uma. */
export function useBatidasDoDia() {
  const { funcionarios, postos, leitura } = usePainel()
  const lidas = useBatidasDeHoje()
  const pessoas = useMemo(() => mapaPorId(funcionarios ?? []), [funcionarios])
  const batidas = useMemo(
    () => lidas.data.filter(({ funcionarioId, desconsiderada }) => pessoas.has(funcionarioId) && !desconsiderada),
    [lidas.data, pessoas],
  )
  return { batidas, pessoas, estado: estadoDasLeituras(lidas, leituraDosCadastros({ postos, leitura })) }
}
