/*
 * Saves links between verbas and rubrica codes for one company and keeps what the screen needs
 * afterwards: the refused choices with their reasons, and the links that would undo the last
 * automatic run. Saving by hand, linking automatically and undoing share one save hook, and so one
 * busy flag.
 */
import { useState } from 'react'
import { mensagemDoErroDoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { pluralizar } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import type { Ligacao } from '../ligacoes/escolhas'
import { ligarSozinhoAgoraNaEmpresa, ligarVerbasNaEmpresa } from '../ligacoes/ligarNaEmpresa'

export function useLigacoes(empresaId: string) {
  const notify = useToast()
  const { gravando: ocupado, gravar } = useGravacao({ frase: mensagemDoErroDoEsocial })
  const [recusadas, setRecusadas] = useState<(Ligacao & { motivo: string })[]>([])
  /** As ligações que trazem de volta os códigos de antes da última rodada. */
  const [paraDesfazer, setParaDesfazer] = useState<Ligacao[]>([])

  // Raises the error notice itself and returns null in place of the success phrase.
  function dizerRecusa(frase: string): null {
    notify(frase, 'error')
    return null
  }

  const salvar = (ligacoes: Ligacao[], depois: () => void) =>
    gravar(async () => {
      const { ligadas, recusadas } = await ligarVerbasNaEmpresa(empresaId, ligacoes)
      setRecusadas(recusadas)
      // A verba just decided by hand leaves the undo list, so a later undo does not overwrite the
      // newer choice. Verbas whose choice was refused stay in it.
      setParaDesfazer(paraDesfazer.filter(({ verba }) => !ligadas.some(ligada => ligada.verba === verba)))
      depois()
      return recusadas.length
        ? dizerRecusa(`${pluralizar(recusadas.length, 'escolha não valeu', 'escolhas não valeram')} — veja o motivo.`)
        : `${pluralizar(ligadas.length, 'verba decidida', 'verbas decididas')}. Nada vai ao governo.`
    })

  const ligarSozinho = (esquecerDecisoes: boolean) =>
    gravar(async () => {
      const { ligadas } = await ligarSozinhoAgoraNaEmpresa(empresaId, esquecerDecisoes)
      setRecusadas([])
      // Each entry is the reverse of a link: a verba that went from code 10 to 25 is kept as
      // codigo 10, seAinda 25. The list replaces that of the previous run.
      setParaDesfazer(ligadas.map(({ verba, codigo, antes }) => ({ verba, codigo: antes, seAinda: codigo })))
      return ligadas.length ? '' : 'Não havia mais nada para ligar.'
    })

  const desfazer = () =>
    gravar(async () => {
      const { ligadas, recusadas } = await ligarVerbasNaEmpresa(empresaId, paraDesfazer)
      setRecusadas(recusadas)
      // Emptied even when some links were refused, so an undo is offered once per run.
      setParaDesfazer([])
      return recusadas.length
        ? dizerRecusa(`${recusadas.length} não voltaram — veja o motivo.`)
        : `${ligadas.length} verba(s) voltaram ao código de antes. O sistema não as religa sozinho.`
    })

  return { ocupado, recusadas, ligadasAgora: paraDesfazer.length, salvar, ligarSozinho, desfazer }
}
