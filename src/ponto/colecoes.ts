import type { ParadaDoRelogio, SaudeDoRelogio } from './aparelhos/saude/saude'
import type { LoteDePonto } from './lotes/tipos'
import type { BiometriaFacial, DispositivoPareado, NomeDoCliente, Ponto, RostoCadastrado } from './tipos'

declare module '@/data/leituras/colecoes' {
  interface Colecoes {
    biometria: BiometriaFacial
    biometria_eventos: BiometriaFacial
    clientes_nomes: NomeDoCliente
    dispositivos: DispositivoPareado
    pontos: Ponto
    pontos_lotes: LoteDePonto
    relogios_episodios: ParadaDoRelogio
    relogios_saude: SaudeDoRelogio
    rostos_cadastrados: RostoCadastrado
  }
}
