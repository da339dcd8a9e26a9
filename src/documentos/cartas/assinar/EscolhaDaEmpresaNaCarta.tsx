/*
 * Lets the user pick who signs a letter on behalf of the company. The parent keeps only two ids
 * and a cargo, and empresaDaEscolha looks those ids up in the loaded sectors to build the full
 * signer. While the lookup succeeds a card is shown; otherwise the picker takes its place.
 */
import { useSetoresDeAssinatura } from '@/assinaturas/ajustes/useConfigAssinaturas'
import { CartaoDoAssinanteDaEmpresa, EscolhaDoAssinanteDaEmpresa } from '@/assinaturas/enviar/AssinaturaDaEmpresa'
import type { SetorDeAssinatura } from '@/assinaturas/tipos'
import { Botao } from '@/data/ui/pagina/Botao'
import type { EmpresaNoEnvio } from './planoDaCarta'

export type EscolhaDaEmpresa = Pick<EmpresaNoEnvio, 'setorId' | 'usuarioId' | 'cargo'>
export const SEM_ESCOLHA: EscolhaDaEmpresa = { setorId: '', usuarioId: '', cargo: '' }

export function empresaDaEscolha(
  escolha: EscolhaDaEmpresa,
  setores: readonly SetorDeAssinatura[],
): EmpresaNoEnvio | null {
  const setor = setores.find(({ id }) => id === escolha.setorId)
  const responsavel = setor?.responsaveis.find(({ uid }) => uid === escolha.usuarioId)
  // An id that no longer matches a loaded sector or responsável counts as no choice, even though
  // the parent still holds it.
  if (!setor || !responsavel) return null
  const { nome, email, funcionarioId } = responsavel
  return { ...escolha, nome, email, funcionarioId, setorNome: setor.nome }
}

interface Props {
  valor: EscolhaDaEmpresa
  aoMudar: (escolha: EscolhaDaEmpresa) => void
  aoRemover: () => void
}

export function EscolhaDaEmpresaNaCarta({ valor, aoMudar, aoRemover }: Props) {
  const { setores, carregando, erro } = useSetoresDeAssinatura()
  const empresa = empresaDaEscolha(valor, setores)
  // 'Trocar o responsável' empties only usuarioId: the lookup then gives null and the picker
  // returns, while setorId and cargo stay in valor.
  if (empresa)
    return (
      <CartaoDoAssinanteDaEmpresa
        {...empresa}
        semMoldura
        aoRemover={aoRemover}
        aoMudarCargo={cargo => aoMudar({ ...valor, cargo })}
        extra={
          <Botao variante="secundario" onClick={() => aoMudar({ ...valor, usuarioId: '' })}>
            Trocar o responsável
          </Botao>
        }
      />
    )
  return (
    <EscolhaDoAssinanteDaEmpresa
      setores={setores}
      carregando={carregando}
      erro={erro?.message}
      titulo="Assinatura da empresa — escolha o setor e quem assina"
      rotuloDoBotao="Usar este responsável"
      rotuloDoCancelar="Remover"
      aoCancelar={aoRemover}
      aoEscolher={({ setor, responsavel }) => aoMudar({ ...valor, setorId: setor.id, usuarioId: responsavel.uid })}
    />
  )
}
