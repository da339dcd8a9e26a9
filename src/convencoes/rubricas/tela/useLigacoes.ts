import { useState } from 'react'
import { pluralizar } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { mensagemDoErroDoEsocial } from '@/esocial/pedirAoEsocial'
import type { Ligacao } from '../ligacoes/escolhas'
import { ligarSozinhoAgoraNaEmpresa, ligarVerbasNaEmpresa } from '../ligacoes/ligarNaEmpresa'

export function useLigacoes(empresaId: string) {
  const notify = useToast()
  const [ocupado, setOcupado] = useState(false)
  const [recusadas, setRecusadas] = useState<(Ligacao & { motivo: string })[]>([])
  /** As ligações que trazem de volta os códigos de antes da última rodada. */
  const [paraDesfazer, setParaDesfazer] = useState<Ligacao[]>([])

  async function tentar(trabalho: () => Promise<void>): Promise<void> {
    setOcupado(true)
    await trabalho().catch(erro => notify(mensagemDoErroDoEsocial(erro), 'error'))
    setOcupado(false)
  }

  const salvar = (ligacoes: Ligacao[], depois: () => void) =>
    tentar(async () => {
      const { ligadas, recusadas } = await ligarVerbasNaEmpresa(empresaId, ligacoes)
      setRecusadas(recusadas)
      setParaDesfazer(paraDesfazer.filter(({ verba }) => !ligadas.some(ligada => ligada.verba === verba)))
      depois()
      if (recusadas.length)
        notify(`${pluralizar(recusadas.length, 'escolha não valeu', 'escolhas não valeram')} — veja o motivo.`, 'error')
      else notify(`${pluralizar(ligadas.length, 'verba decidida', 'verbas decididas')}. Nada vai ao governo.`)
    })

  const ligarSozinho = (esquecerDecisoes: boolean) =>
    tentar(async () => {
      const { ligadas } = await ligarSozinhoAgoraNaEmpresa(empresaId, esquecerDecisoes)
      setRecusadas([])
      setParaDesfazer(ligadas.map(({ verba, antes }) => ({ verba, codigo: antes })))
      if (!ligadas.length) notify('Não havia mais nada para ligar.')
    })

  const desfazer = () =>
    tentar(async () => {
      const { ligadas, recusadas } = await ligarVerbasNaEmpresa(empresaId, paraDesfazer)
      setRecusadas(recusadas)
      setParaDesfazer([])
      if (recusadas.length) notify(`${recusadas.length} não voltaram — veja o motivo.`, 'error')
      else notify(`${ligadas.length} verba(s) voltaram ao código de antes. O sistema não as religa sozinho.`)
    })

  return { ocupado, recusadas, ligadasAgora: paraDesfazer.length, salvar, ligarSozinho, desfazer }
}
