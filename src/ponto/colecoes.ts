import type { ParadaDoRelogio, SaudeDoRelogio } from './aparelhos/saude/saude'
import type { LoteDePonto } from './lotes/tipos'
import type {
  AjusteDeFrequencia,
  BiometriaFacial,
  DispositivoPareado,
  NomeDoCliente,
  Ponto,
  RostoCadastrado,
} from './tipos'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    biometria: BiometriaFacial
    biometria_eventos: BiometriaFacial
    clientes_nomes: NomeDoCliente
    dispositivos: DispositivoPareado
    frequencia_ajustes: AjusteDeFrequencia
    pontos: Ponto
    pontos_lotes: LoteDePonto
    relogios_episodios: ParadaDoRelogio
    relogios_saude: SaudeDoRelogio
    rostos_cadastrados: RostoCadastrado
  }
}
