import { TRAVAS } from '../../gravacao/travas'
import { Aviso } from './Aviso'

interface PropsDaTrava {
  trava: string
  /** O registro que ela guarda (`alvoDaTrava`). */
  alvo: string
  porque: string
  passos: readonly string[]
}

/** O que o sistema segura, por quê, e os passos que resolvem. */
export function QuadroDaTrava({ trava, alvo, porque, passos }: PropsDaTrava) {
  const registro = TRAVAS[trava]
  return (
    <div data-trava={trava} data-alvo={alvo}>
      <Aviso gravidade="impede">
        <p>
          <b>{registro?.titulo ?? trava}</b>: {porque.replace(/\.$/, '')}.
        </p>
        {passos.length > 0 && (
          <>
            <p className="mt-1.5">Para resolver:</p>
            <ol className="list-decimal pl-5">
              {passos.map(passo => (
                <li key={passo}>{passo}</li>
              ))}
            </ol>
          </>
        )}
        {registro && !registro.liberavel && <p className="mt-1.5 text-xs">{registro.porqueNaoLibera}</p>}
      </Aviso>
    </div>
  )
}
