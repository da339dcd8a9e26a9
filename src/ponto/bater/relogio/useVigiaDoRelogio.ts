import { manterTelaAcesa } from '@nuvem/cliente/aparelho'
import { nuvemAtual } from '@nuvem/cliente/nuvem'
import { useEffect } from 'react'
import { conferirRelogio } from '@/shell/aparelho/horaDoRelogio'
import { iniciarTelemetriaDoRelogio, registrarFalhaDoRelogio } from '../../aparelhos/telemetria/telemetria'

const ABERTO_EM = Date.now()

/** As batidas desta carga da página contam a própria recusa; as que ficaram na fila de outra, não têm quem conte. */
const contarRecusasAntigas = () =>
  nuvemAtual().aoRecusarGuardada(({ criadaEm, escritas, erro, deAntes }) => {
    if (!deAntes && criadaEm < ABERTO_EM && escritas.some(({ caminho }) => caminho.includes('/pontos/')))
      registrarFalhaDoRelogio('gravacao', erro)
  })

/** Ninguém olha um relógio de parede: ele acerta a hora, não apaga a tela e conta à central o que falha. */
export function useVigiaDoRelogio(dispositivoId: string, erroDosModelos: string): void {
  useEffect(() => iniciarTelemetriaDoRelogio(dispositivoId), [dispositivoId])
  useEffect(manterTelaAcesa, [])
  useEffect(contarRecusasAntigas, [])
  useEffect(() => {
    void conferirRelogio().then(({ falha }) => falha && registrarFalhaDoRelogio('hora', { codigo: falha }))
  }, [])
  useEffect(() => {
    if (erroDosModelos) registrarFalhaDoRelogio('ia', { codigo: 'modelos_nao_carregaram', mensagem: erroDosModelos })
  }, [erroDosModelos])
}
