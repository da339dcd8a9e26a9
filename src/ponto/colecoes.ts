/*
 * Ties the names of this area's collections and single documents to the types of what they hold,
 * by adding to interfaces of the database library. It is types only and leaves nothing at run
 * time.
 */
import type { Ocorrencia } from '@/afastamentos/tipos'
import type { AlertasDeBateria } from './aparelhos/bateria/escada'
import type { ParadaDoRelogio, SaudeDoRelogio } from './aparelhos/saude/saude'
import type { FalhasDoRelogio } from './aparelhos/telemetria/falhas'
import type { AparenciasGuardadas } from './aparencia/aparencia'
import type { DiariasReunidas } from './frequencia/diariasReunidas'
import type { ExtrasPagas } from './frequencia/folhasPagas'
import type { LoteDePonto } from './lotes/tipos'
import type {
  AjusteDeFrequencia,
  BatidasReunidas,
  BiometriaFacial,
  DispositivoPareado,
  NomeDoCliente,
  Ponto,
  RostoCadastrado,
} from './tipos'

/**
 * Interfaces of the same name merge, so these entries join those declared elsewhere. The imports
 * above make this a module, without which the block would declare the library's module instead of
 * extending it.
 */
declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    biometria: BiometriaFacial
    biometria_eventos: BiometriaFacial
    clientes_nomes: NomeDoCliente
    diarias_do_mes: DiariasReunidas
    dispositivos: DispositivoPareado
    extras_pagas_do_mes: ExtrasPagas
    frequencia_ajustes: AjusteDeFrequencia
    ocorrencias_do_ponto: Ocorrencia
    pontos: Ponto
    pontos_da_virada: BatidasReunidas
    pontos_do_mes: BatidasReunidas
    pontos_lotes: LoteDePonto
    relogios_episodios: ParadaDoRelogio
    relogios_falhas: FalhasDoRelogio & { id: string }
    relogios_saude: SaudeDoRelogio
    rostos_cadastrados: RostoCadastrado
  }
  interface Documentos {
    bateria: AlertasDeBateria
    relogio_aparencia: AparenciasGuardadas
  }
}
