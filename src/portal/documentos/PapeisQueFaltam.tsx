/*
 * Lists the papers a person still has to hand in, each with its reason and a coloured seal for its
 * situation. The caller chooses which papers come in; this component draws what it gets and lets
 * useAbrirPapel supply each row's click handler.
 */
import { GrupoDeLinhas, SecaoDoPortal, SeloDoPortal } from '../moldura/blocos/kit'
import { LinhaDaLista } from '../moldura/blocos/listas'
import { usePortal } from '../moldura/contexto'
import { diaComMes } from '../moldura/datasEmPalavras'
import { useAbrirPapel } from '../pedidos/useAbrirPapel'
import { useTiposAbertos } from '../pedidos/useTiposAbertos'
import type { PapelDoCadastro } from './servidor/documentos'

const PALAVRAS: Readonly<Record<PapelDoCadastro['situacao'], string>> = {
  em_dia: 'Em dia',
  vencido: 'Venceu',
  vence: 'Vence',
  falta: 'Falta',
  sem_data: 'Falta a validade',
}

/**
 * These two words are followed by the date when there is one: "Venceu em" plus the day. A paper in
 * 'falta' shows the bare word even if it carries a validade.
 */
const COM_DIA: ReadonlySet<PapelDoCadastro['situacao']> = new Set(['vencido', 'vence'])

export function PapeisQueFaltam({ papeis }: { papeis: readonly PapelDoCadastro[] }) {
  const { hoje } = usePortal()
  const abrir = useAbrirPapel()
  // Changes just the closing sentence, from sending a photo to taking a copy to HR.
  const pode = useTiposAbertos()?.has('duvida')
  // Placed after the hooks, so they run in the same order whether or not there are papers.
  if (!papeis.length) return null
  return (
    <SecaoDoPortal titulo="O que falta entregar" contagem={papeis.length}>
      <GrupoDeLinhas>
        {papeis.map(({ papel, porque, situacao, validade }) => (
          <LinhaDaLista
            key={papel}
            titulo={papel}
            apoio={porque}
            aoLado={
              <SeloDoPortal tom={situacao === 'vencido' ? 'grave' : 'atencao'}>
                {validade && COM_DIA.has(situacao)
                  ? `${PALAVRAS[situacao]} em ${diaComMes(validade, hoje)}`
                  : PALAVRAS[situacao]}
              </SeloDoPortal>
            }
            aoClicar={abrir(papel, 'queFalta')}
          />
        ))}
      </GrupoDeLinhas>
      <p className="text-sm text-slate-600">
        {pode ? 'Toque para mandar a foto. Ou leve uma cópia ao RH: vale igual.' : 'Leve uma cópia ao RH.'}
      </p>
    </SecaoDoPortal>
  )
}
