import { Aviso } from '../ui/avisos/Aviso'

/** O que o servidor achou num registro que chegou tarde, e que alguém tem de olhar. */
export const ParaConferir = ({ pontos }: { pontos: readonly string[] }) =>
  pontos.length > 0 && (
    <Aviso gravidade="atencao">
      <b className="font-semibold">Para conferir</b>
      <ul className="list-disc pl-4">
        {pontos.map(ponto => (
          <li key={ponto}>{ponto}</li>
        ))}
      </ul>
    </Aviso>
  )
