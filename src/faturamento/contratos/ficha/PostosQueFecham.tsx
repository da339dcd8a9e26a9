/*
 * Works out which posts may close when a contract ends and lets the user tick them. The hook reads
 * four collections, asks for the candidates as of the day after the end, and returns plain data
 * plus a setter. The component draws exactly that return value, so a parent can call the hook
 * itself, keep the ticks and pass everything down.
 */
import { useState } from 'react'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { estadoDasLeituras, seTiverAcesso } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import type { Contrato } from '../../tipos'
import { postosQueFecham } from '../postosQueFecham'

/** Os postos que podem fechar com um contrato que acaba em `fim`, e os que se marcaram. */
export function usePostosQueFecham(contrato: Contrato, fim: Dia) {
  const contratos = useColecaoConferida('contratos')
  const encerramentos = useColecaoConferida('contratos_encerramentos')
  const postos = useColecaoConferida('postos')
  const lotacoes = useColecaoConferida('escalas')
  // Holds just the posts the user touched. The others follow the default, ticked unless the client
  // continues, so a changed end date can move the default without wiping explicit answers.
  const [escolhas, setEscolhas] = useState<Readonly<Record<string, boolean>>>({})
  // The contract still covers its last day: an end on 2026-05-31 closes the posts on 2026-06-01.
  const dia = somarDias(fim, 1)
  const { postos: fecham, clienteContinua } = postosQueFecham(contrato, dia, {
    contratos: contratos.data,
    encerramentos: encerramentos.data,
    postos: postos.data,
  })
  // Grouped by post here and reduced to distinct people below, so somebody with two assignments to
  // the same post counts once. A post without assignments gives an empty set, hence 0.
  const lotadosEm = agruparPor(lotacoes.data.filter(lotacaoEmVigor), ({ postoId }) => postoId)
  return {
    // Quem não lê os postos encerra o contrato na mesma, e não fecha nenhum.
    leitura: estadoDasLeituras(contratos, encerramentos, seTiverAcesso(postos), seTiverAcesso(lotacoes)),
    dia,
    clienteContinua,
    postos: fecham.map(({ id, nome }) => ({
      id,
      nome,
      pessoas: new Set(lotadosEm.get(id)?.map(({ funcionarioId }) => funcionarioId)).size,
      marcado: escolhas[id] ?? !clienteContinua,
    })),
    // Writes false as well as true: an unticked post must stay unticked, and the fallback applies
    // when there is no answer at all.
    marcar: (id: string, marcado: boolean) => setEscolhas(antes => ({ ...antes, [id]: marcado })),
  }
}

type Props = ReturnType<typeof usePostosQueFecham>

export const PostosQueFecham = ({ leitura, dia, clienteContinua, postos, marcar }: Props) => (
  <AguardarLeitura leitura={leitura} oQue="os postos do contrato">
    {postos.length > 0 && (
      <GrupoForm
        className="mb-4"
        label={`Postos que fecham em ${diaBr(dia)}`}
        hint={clienteContinua && 'O cliente tem outro contrato em vigor: marque só os que não continuam nele.'}
      >
        {postos.map(({ id, nome, pessoas, marcado }) => (
          <LinhaDeMarcar
            key={id}
            checked={marcado}
            aoMudar={marcado => marcar(id, marcado)}
            detalhe={pessoas > 0 && pluralizar(pessoas, 'pessoa ainda lotada', 'pessoas ainda lotadas')}
          >
            {nome}
          </LinhaDeMarcar>
        ))}
      </GrupoForm>
    )}
  </AguardarLeitura>
)
